#include "RepLayout.h"

#include "NetGUIDCache.h"
#include "PushMarks.h"
#include "RepValue.h"
#include "UObject/StructOps.h"

namespace
{
	/** Cache that stores one value for each object. The values of destroyed objects are removed from time to time. */
	template <typename T>
	class TMadeOnce
	{
	public:
		template <typename Object>
		TSharedRef<const T> Get(Object* object)
		{
			const FNetObjectKey key{FWeakObjectPtr(object)};
			if (const TSharedRef<const T>* const known = Made.Find(key))
			{
				return *known;
			}
			if (Made.Num() >= NumBeforeDrop)
			{
				for (auto it = Made.CreateIterator(); it; ++it)
				{
					if (!it.Key().Object.IsValid())
					{
						it.RemoveCurrent();
					}
				}
				NumBeforeDrop = FMath::Max(1024, Made.Num() * 2);
			}
			return Made.Emplace(key, MakeShared<const T>(object));
		}

	private:
		TMap<FNetObjectKey, TSharedRef<const T>> Made;
		int32 NumBeforeDrop = 1024;
	};
}

static bool IsComparedByObjects(const UScriptStruct* type);

static bool IsComparedByObjects(const FProperty& property, bool isOwnWay)
{
	if (const FStructProperty* const inner = CastField<FStructProperty>(&property))
	{
		return IsComparedByObjects(inner->Struct);
	}
	if (const FArrayProperty* const array = CastField<FArrayProperty>(&property))
	{
		return IsComparedByObjects(*array->Inner, isOwnWay);
	}
	return isOwnWay && (property.IsA<FObjectProperty>() || property.IsA<FInterfaceProperty>() || property.IsA<FMapProperty>() ||
						   property.IsA<FSetProperty>());
}

/** Returns true if comparing structs of this type may access objects to which they refer. */
static bool IsComparedByObjects(const UScriptStruct* type)
{
	bool isFound = type->GetOps().AddStructReferencedObjects != nullptr;
	for (TFieldIterator<FProperty> field(type); field && !isFound; ++field)
	{
		isFound = IsComparedByObjects(**field, (type->StructFlags & STRUCT_IdenticalNative) != 0);
	}
	return isFound;
}

bool FRepMember::IsFor(ENetRelation relation) const
{
	switch (Condition)
	{
	case COND_OwnerOnly:
		return EnumHasAnyFlags(relation, ENetRelation::Owner);
	case COND_SkipOwner:
		return !EnumHasAnyFlags(relation, ENetRelation::Owner);
	case COND_SimulatedOnly:
		return EnumHasAnyFlags(relation, ENetRelation::Simulated);
	default:
		return true;
	}
}

TSharedRef<const FRepLayout> FRepLayout::Get(UClass* type)
{
	static TMadeOnce<FRepLayout>* const layouts = new TMadeOnce<FRepLayout>;
	return layouts->Get(type);
}

FRepLayout::FRepLayout(UClass* type)
{
	type->SetUpRuntimeReplicationData();
	TArray<FLifetimeProperty> registered;
	type->GetDefaultObject()->GetLifetimeReplicatedProps(registered);
	registered.Sort([](const FLifetimeProperty& a, const FLifetimeProperty& b) { return a.RepIndex < b.RepIndex; });

	Members.SetNum(type->ClassReps.Num());
	for (const FLifetimeProperty& property : registered)
	{
		AddMember(type, property, type->ClassReps[property.RepIndex]);
	}
}

void FRepLayout::AddMember(const UClass* type, const FLifetimeProperty& registered, const FRepRecord& record)
{
	const FProperty* const property = record.Property;
	FRepMember& member = Members[registered.RepIndex];
	member.Property = property;
	member.Offset = property->GetOffset_ForInternal() + record.Index * property->ElementSize;
	member.Condition = registered.Condition;
	member.bNotifyAlways = registered.RepNotifyCondition == REPNOTIFY_Always;
	if (property->HasAnyPropertyFlags(CPF_RepNotify))
	{
		member.Notify = type->FindFunctionByName(property->RepNotifyFunc);
		checkf(member.Notify, TEXT("%s names a notify that does not exist."), *property->GetPathName());
		const TFieldIterator<FProperty> previous(member.Notify);
		checkf(!previous || previous->IsA<FBoolProperty>() || previous->SameType(property),
			TEXT("%s has to take a value of the type of %s."), *member.Notify->GetPathName(), *property->GetPathName());
	}

	const FStructProperty* const structure = CastField<FStructProperty>(property);
	member.bIsDelta = structure && (structure->Struct->StructFlags & STRUCT_NetDeltaSerializeNative);
	if (member.bIsDelta)
	{
		Deltas.Add(registered.RepIndex);
		bPollsDeltas |= !registered.bIsPushBased;
		DeltaMarks |= uint64(registered.bIsPushBased) << FMath::Min<int32>(registered.RepIndex, FPushMarks::LastBit);
		return;
	}
	const bool isCompared = member.Condition != COND_InitialOnly;
	if (isCompared && property->IsA<FArrayProperty>())
	{
		member.ArrayIndex = NumArrays++;
	}
	member.FirstStep = uint16(Steps.Num());
	OpenBytes = INDEX_NONE;
	AddSteps(property, 0, member);
	member.NumSteps = uint16(Steps.Num() - member.FirstStep);
	if (isCompared)
	{
		if (member.bKeepsReferences)
		{
			Referencers.Add(registered.RepIndex);
		}
		KnownSize = UE::Net::Align(KnownSize, property);
		member.KnownOffset = KnownSize;
		KnownSize += property->ElementSize;
		(registered.bIsPushBased ? PushBased : Polled).Add(registered.RepIndex);
	}
}

void FRepLayout::AddSteps(const FProperty* property, uint32 offset, FRepMember& member)
{
	const uint32 size = property->ElementSize;
	if (property->IsA<FNumericProperty>() || property->IsA<FEnumProperty>())
	{
		if (OpenBytes != INDEX_NONE && Steps[OpenBytes].Offset + Steps[OpenBytes].Size == offset)
		{
			Steps[OpenBytes].Size += size;
			return;
		}
		OpenBytes = Steps.Add({ERepStep::Bytes, 0, 0, offset, size, property});
		return;
	}
	OpenBytes = INDEX_NONE;

	if (const FStructProperty* const structure = CastField<FStructProperty>(property))
	{
		AddStructSteps(structure, offset, member);
	}
	else if (const FArrayProperty* const array = CastField<FArrayProperty>(property))
	{
		const int32 start = Steps.Add({ERepStep::Array, 0, 0, offset, size, property});
		AddSteps(array->Inner, 0, member);
		Steps[start].NumInner = uint16(Steps.Num() - start - 1);
		OpenBytes = INDEX_NONE;
	}
	else if (const FBoolProperty* const boolean = CastField<FBoolProperty>(property))
	{
		Steps.Add({ERepStep::Bool, boolean->FieldMask, 0, offset, size, property});
	}
	else if (property->IsA<FObjectProperty>())
	{
		Steps.Add({ERepStep::Object, 0, 0, offset, size, property});
	}
	else if (property->IsA<FWeakObjectProperty>())
	{
		Steps.Add({ERepStep::WeakObject, 0, 0, offset, size, property});
	}
	else if (property->IsA<FInterfaceProperty>())
	{
		Steps.Add({ERepStep::Interface, 0, 0, offset, size, property});
	}
	else if (property->IsA<FNameProperty>() || property->IsA<FStrProperty>() || property->IsA<FTextProperty>() ||
			 property->IsA<FSoftObjectProperty>())
	{
		Steps.Add({ERepStep::Property, 0, 0, offset, size, property});
	}
	// Maps, sets and delegates get no steps, because they are not replicated.
}

void FRepLayout::AddStructSteps(const FStructProperty* property, uint32 offset, FRepMember& member)
{
	const UScriptStruct* const type = property->Struct;
	const bool hasOwnForm = type->StructFlags & STRUCT_NetSerializeNative;
	if (hasOwnForm || !TFieldIterator<FProperty>(type))
	{
		Steps.Add({ERepStep::Property, 0, 0, offset, uint32(property->ElementSize), property});
		member.bWritesOnce |= hasOwnForm;
		member.bKeepsReferences |= hasOwnForm && IsComparedByObjects(type);
		return;
	}
	for (TFieldIterator<FProperty> field(type); field; ++field)
	{
		for (int32 index = 0; index < field->ArrayDim && !field->HasAnyPropertyFlags(CPF_RepSkip); ++index)
		{
			AddSteps(*field, offset + field->GetOffset_ForInternal() + index * field->ElementSize, member);
		}
	}
}

TSharedRef<const FRepDefaults> FRepDefaults::Get(UObject* archetype)
{
	static TMadeOnce<FRepDefaults>* const defaults = new TMadeOnce<FRepDefaults>;
	return defaults->Get(archetype);
}

FRepDefaults::FRepDefaults(UObject* archetype)
	: Layout(FRepLayout::Get(archetype->GetClass()))
	, Values(static_cast<uint8*>(FMemory::Malloc(Layout->KnownSize, UE::Net::KnownAlignment)))
{
	FMemory::Memzero(Values, Layout->KnownSize);
	for (const TArray<uint16>* list : {&Layout->Polled, &Layout->PushBased})
	{
		for (const uint16 index : *list)
		{
			const FRepMember& member = Layout->Members[index];
			uint8* const known = Values + member.KnownOffset;
			member.Property->InitializeValue(known);
			UE::Net::Keep(Layout->GetSteps(member), reinterpret_cast<const uint8*>(archetype) + member.Offset, known);
		}
	}
}

FRepDefaults::~FRepDefaults()
{
	for (const TArray<uint16>* list : {&Layout->Polled, &Layout->PushBased})
	{
		for (const uint16 index : *list)
		{
			const FRepMember& member = Layout->Members[index];
			member.Property->DestroyValue(Values + member.KnownOffset);
		}
	}
	FMemory::Free(Values);
}
