#include "ConditionalProperties.h"

#include "HAL/CriticalSection.h"
#include "Misc/ScopeLock.h"
#include "Net/Replication.h"
#include "Templates/Casts.h"
#include "UObject/GarbageCollection.h"
#include "UObject/StructOps.h"

FQPCondReplicatedProperty::FQPCondReplicatedProperty(
	const UClass* type, FName property, FName repNotify, FDeltaSerializeFunction deltaSerialize)
	: Property(type->FindPropertyByName(property))
	, RepNotifyFunction(repNotify.IsNone() ? nullptr : type->FindFunctionByName(repNotify))
	, DeltaSerializeFunction(deltaSerialize)
{
	checkf(Property, TEXT("%s has no member %s."), *type->GetPathName(), *property.ToString());
	checkf(repNotify.IsNone() || RepNotifyFunction, TEXT("%s has no function %s."), *type->GetPathName(), *repNotify.ToString());
}

FConditionalProperty::FConditionalProperty(const FQPCondReplicatedProperty& description, int32& numDeltaStates)
	: FConditionalProperty(description.Property)
{
	Notify = description.RepNotifyFunction;
	DeltaFunction = description.DeltaSerializeFunction;
	Form = DeltaFunction ? EForm::Delta : Form;
	DeltaState = Form == EForm::Delta ? numDeltaStates++ : INDEX_NONE;
	const TFieldIterator<FProperty> previous(Notify);
	checkf(!previous || previous->SameType(Property), TEXT("%s has to take a value of the type of %s."), *Notify->GetPathName(),
		*Property->GetPathName());
}

FConditionalProperty::FConditionalProperty(const FProperty* element) : Property(element), Form(ChooseForm(element))
{
	if (const FArrayProperty* const array = CastField<FArrayProperty>(element))
	{
		Element = TUniquePtr<FConditionalProperty>(new FConditionalProperty(array->Inner));
	}
}

FConditionalProperty::EForm FConditionalProperty::ChooseForm(const FProperty* property)
{
	if (property->IsA<FArrayProperty>())
	{
		return EForm::Array;
	}
	if (const FStructProperty* const structure = CastField<FStructProperty>(property))
	{
		const EStructFlags flags = structure->Struct->StructFlags;
		if (flags & STRUCT_NetDeltaSerializeNative)
		{
			return EForm::Delta;
		}
		return (flags & STRUCT_IsPlainOldData) && !(flags & STRUCT_NetSerializeNative) ? EForm::Plain : EForm::Value;
	}
	// A bool cannot be copied as a whole byte, because it may share its byte with other members.
	return property->HasAnyPropertyFlags(CPF_IsPlainOldData) && !property->IsA<FBoolProperty>() ? EForm::Plain : EForm::Value;
}

bool FConditionalProperty::SerializeDelta(
	const FNetDeltaSerializeInfo& parent, void* value, INetDeltaBaseState* old, TSharedPtr<INetDeltaBaseState>* state) const
{
	FNetDeltaSerializeInfo info;
	info.Writer = parent.Writer;
	info.Reader = parent.Reader;
	info.Map = parent.Map;
	info.Connection = parent.Connection;
	info.Object = parent.Object;
	info.NetSerializeCB = parent.NetSerializeCB;
	info.GatherGuidReferences = parent.GatherGuidReferences;
	info.Data = value;
	info.OldState = old;
	info.NewState = state;
	const FStructProperty* const structure = CastField<FStructProperty>(Property);
	info.Struct = structure ? structure->Struct : nullptr;
	return DeltaFunction ? DeltaFunction(Property, value, info) : structure->Struct->GetOps().NetDeltaSerialize(info, value);
}

bool FConditionalProperty::Write(
	const FNetDeltaSerializeInfo& parent, void* value, TArray<TSharedPtr<INetDeltaBaseState>>& deltaStates) const
{
	FBitWriter& out = *parent.Writer;
	switch (Form)
	{
	case EForm::Plain:
		out.Serialize(value, Property->GetSize());
		return true;
	case EForm::Value:
		for (int32 index = 0; index < Property->ArrayDim; ++index)
		{
			Property->NetSerializeItem(out, parent.Map, static_cast<uint8*>(value) + index * Property->ElementSize);
		}
		return true;
	case EForm::Delta:
	{
		TSharedPtr<INetDeltaBaseState> state;
		TSharedPtr<INetDeltaBaseState>* const kept = DeltaState == INDEX_NONE ? nullptr : &deltaStates[DeltaState];
		const bool isSent = SerializeDelta(parent, value, kept ? kept->Get() : nullptr, &state);
		if (isSent && kept)
		{
			*kept = MoveTemp(state);
		}
		return isSent;
	}
	case EForm::Array:
	{
		const FScriptArrayHelper array(static_cast<const FArrayProperty*>(Property), value);
		int32 count = array.Num();
		out << count;
		if (Element->Form == EForm::Plain)
		{
			out.Serialize(array.GetRawPtr(), int64(count) * Element->Property->GetSize());
			return true;
		}
		for (int32 index = 0; index < count; ++index)
		{
			Element->Write(parent, array.GetRawPtr(index), deltaStates);
		}
		return true;
	}
	}
	return false;
}

void FConditionalProperty::Read(const FNetDeltaSerializeInfo& parent, void* value) const
{
	FBitReader& in = *parent.Reader;
	switch (Form)
	{
	case EForm::Plain:
		in.Serialize(value, Property->GetSize());
		break;
	case EForm::Value:
		for (int32 index = 0; index < Property->ArrayDim; ++index)
		{
			Property->NetSerializeItem(in, parent.Map, static_cast<uint8*>(value) + index * Property->ElementSize);
		}
		break;
	case EForm::Delta:
	{
		TSharedPtr<INetDeltaBaseState> state;
		SerializeDelta(parent, value, nullptr, &state);
		break;
	}
	case EForm::Array:
		ReadArray(parent, value);
		break;
	}
}

void FConditionalProperty::ReadArray(const FNetDeltaSerializeInfo& parent, void* value) const
{
	FBitReader& in = *parent.Reader;
	int32 count = 0;
	in << count;
	// Refuses an array that cannot fit into the message, before allocating memory. Elements that are not plain need at least one bit.
	const int64 elementBits = Element->Form == EForm::Plain ? Element->Property->GetSize() * int64(8) : 1;
	if (count < 0 || count * elementBits > in.GetBitsLeft())
	{
		in.SetError();
		return;
	}
	FScriptArrayHelper array(static_cast<const FArrayProperty*>(Property), value);
	array.Resize(count);
	if (Element->Form == EForm::Plain)
	{
		in.Serialize(array.GetRawPtr(), int64(count) * Element->Property->GetSize());
		return;
	}
	for (int32 index = 0; index < count && !in.IsError(); ++index)
	{
		Element->Read(parent, array.GetRawPtr(index));
	}
}

/**
 * Returns the FQPConditionalPropertyReplicator member. Fatal unless there is exactly one, push-based and without a replication condition.
 */
static const FStructProperty* FindReplicator(UClass* type)
{
	const FStructProperty* found = nullptr;
	for (const FStructProperty* const property : TFieldIterator<FStructProperty>(type))
	{
		if (property->Struct->IsChildOf(FQPConditionalPropertyReplicator::StaticStruct()))
		{
			checkf(!found,
				TEXT("Found multiple QPConditionalPropertyReplicator properties on Class '%s'. A class should only have one. "
					 "Properties: %s, %s"),
				*type->GetName(), *found->GetName(), *property->GetName());
			found = property;
		}
	}
	checkf(found,
		TEXT("QPConditionalPropertyReplicator initialized for Class '%s' that does not have a single "
			 "QPConditionalPropertyReplicator property."),
		*type->GetName());
	checkf(found->HasAnyPropertyFlags(CPF_Net),
		TEXT("QPConditionalPropertyReplicator Property '%s' on Class '%s' is not marked as Replicated."), *found->GetName(),
		*type->GetName());

	TArray<FLifetimeProperty> registered;
	type->GetDefaultObject()->GetLifetimeReplicatedProps(registered);
	const FLifetimeProperty* const replicator =
		registered.FindByPredicate([&](const FLifetimeProperty& one) { return one.RepIndex == found->RepIndex; });
	checkf(replicator && replicator->bIsPushBased,
		TEXT("QPConditionalPropertyReplicator Property '%s' on Class '%s' is not Push-Based Replicated. Replicator properties "
			 "should "
			 "be push-model based."),
		*found->GetName(), *type->GetName());
	checkf(replicator->Condition == COND_None,
		TEXT("QPConditionalPropertyReplicator Property '%s' on Class '%s' has a Replication Condition '%d' set. Replicator "
			 "properties "
			 "should have no lifetime replication conditions (COND_None)."),
		*found->GetName(), *type->GetName(), int32(replicator->Condition));
	return found;
}

FQPCondPropsClassData::FQPCondPropsClassData(UClass* type)
{
	type->SetUpRuntimeReplicationData();
	const IQPConditionalReplicationInterface* const defaults = Cast<IQPConditionalReplicationInterface>(type->GetDefaultObject());
	checkf(defaults,
		TEXT("Object %s does not implement IQPConditionalReplicationInterface, but uses QPConditionalPropertyReplicator"),
		*type->GetDefaultObject()->GetPathName());
	ReplicatorProperty = FindReplicator(type);

	TArray<FQPCondReplicatedProperty> descriptions;
	defaults->GetConditionalReplicatedProps(descriptions);
	Properties.Reserve(descriptions.Num());
	for (const FQPCondReplicatedProperty& description : descriptions)
	{
		PropertyIndexByName.Add(description.Property->GetFName(), Properties.Num());
		Properties.Emplace(description, NumDeltaStates);
	}
}

namespace
{
	/** Caches the data of each class. Removes the data when the class is deleted, because classes from assets can be unloaded. */
	class FClassDataCache final : public FObjectDeleteListener
	{
	public:
		FClassDataCache() { AddObjectDeleteListener(this); }

		const FQPCondPropsClassData& Get(UClass* type)
		{
			FScopeLock lock(&Guard);
			TUniquePtr<FQPCondPropsClassData>& known = Classes.FindOrAdd(type);
			if (!known)
			{
				known = MakeUnique<FQPCondPropsClassData>(type);
			}
			return *known;
		}

		void NotifyObjectDeleted(const UObjectBase* object, int32 uniqueId) override
		{
			FScopeLock lock(&Guard);
			Classes.Remove(object);
		}

	private:
		FCriticalSection Guard;
		TMap<const UObjectBase*, TUniquePtr<FQPCondPropsClassData>> Classes;
	};
}

const FQPCondPropsClassData& FQPCondPropsClassData::Get(UClass* type)
{
	// Never destroyed, because objects are still deleted while the process exits, and the cache is notified of each deletion.
	static FClassDataCache& cache = *new FClassDataCache;
	return cache.Get(type);
}
