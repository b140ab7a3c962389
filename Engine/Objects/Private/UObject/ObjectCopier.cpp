#include "UObject/ObjectCopier.h"
#include "HAL/Memory.h"
#include "UObject/ObjectFactory.h"
#include "UObject/ScriptDelegates.h"
#include "UObject/ScriptInterface.h"

void FObjectCopier::CopyValues(const UObject* from, UObject* to)
{
	// One of the two objects may be of a class that derives from the class of the other. Only members that both have are copied.
	const UClass* type = from->GetClass();
	while (!to->IsA(type))
	{
		type = type->GetSuperClass();
	}

	uint8* const target = reinterpret_cast<uint8*>(to);
	const uint8* const source = reinterpret_cast<const uint8*>(from);
	const FStructLayout& layout = FStructLayout::Get(type);
	if (Skip == CPF_None || Skip == FStructLayout::NotFromTemplate)
	{
		const FStructLayout::FCopyPlan& plan = Skip == CPF_None ? layout.CopyOfAll : layout.CopyOfTemplate;
		for (const FStructLayout::FCopyPlan::FRun& run : plan.PlainRuns)
		{
			FMemory::Memcpy(target + run.Offset, source + run.Offset, run.Size);
		}
		for (const FProperty* const property : plan.Others)
		{
			property->CopyCompleteValue_InContainer(target, source);
		}
	}
	else
	{
		for (TFieldIterator<FProperty> property(type); property; ++property)
		{
			if (!property->HasAnyPropertyFlags(Skip))
			{
				property->CopyCompleteValue_InContainer(target, source);
			}
		}
	}
	Reaim(layout.All, target);
}

UObject* FObjectCopier::FindCounterpart(UObject* object)
{
	if (object == Source)
	{
		return Target;
	}
	if (!object || !object->IsIn(Source))
	{
		return object;
	}
	if (!IsValid(object))
	{
		return nullptr;
	}
	const UClass* const type = object->GetClass();
	if (type->HasAnyClassFlags(CLASS_Const) && !type->HasAnyClassFlags(CLASS_DefaultToInstanced) && !Target->IsTemplate())
	{
		return object;
	}
	UObject* const outer = FindCounterpart(object->GetOuter());
	if (UObject* const known = StaticFindObjectFast(nullptr, outer, object->GetFName()))
	{
		return known;
	}
	const EObjectFlags flags = outer->GetFlags() & RF_WasLoaded;
	return FObjectFactory::Create({object->GetClass(), outer, object->GetFName(), flags, object}, this);
}

bool FObjectCopier::Reaim(const FReferenceMap& map, uint8* value)
{
	bool changed = false;
	for (const FReferencePlace& place : map.Places)
	{
		for (int32 element = 0; element < place.Count; ++element)
		{
			changed |= Reaim(place, value + place.Offset + element * place.Stride);
		}
	}
	return changed;
}

bool FObjectCopier::Reaim(const FReferencePlace& place, uint8* value)
{
	const auto reaimWeak = [this](FWeakObjectPtr& pointer)
	{
		UObject* const old = pointer.Get();
		UObject* const counterpart = FindCounterpart(old);
		if (counterpart != old)
		{
			pointer = counterpart;
		}
		return counterpart != old;
	};

	switch (place.Kind)
	{
	case EReferenceKind::Object:
	{
		UObject*& pointer = *reinterpret_cast<UObject**>(value);
		UObject* const old = pointer;
		pointer = FindCounterpart(old);
		return pointer != old;
	}
	case EReferenceKind::Interface:
	{
		FScriptInterface& pointer = *reinterpret_cast<FScriptInterface*>(value);
		UObject* const old = pointer.GetObject();
		UObject* const counterpart = FindCounterpart(old);
		if (counterpart != old)
		{
			static_cast<const FInterfaceProperty*>(place.Property)->SetObjectPropertyValue(value, counterpart);
		}
		return counterpart != old;
	}
	case EReferenceKind::Weak:
		return reaimWeak(*reinterpret_cast<FWeakObjectPtr*>(value));
	case EReferenceKind::Delegate:
		return reaimWeak(reinterpret_cast<FScriptDelegate*>(value)->Object);
	case EReferenceKind::MulticastDelegate:
		for (FScriptDelegate& listener : reinterpret_cast<FMulticastScriptDelegate*>(value)->Listeners)
		{
			reaimWeak(listener.Object);
		}
		return false;
	case EReferenceKind::Array:
	{
		const FArrayProperty* const property = static_cast<const FArrayProperty*>(place.Property);
		const FScriptArrayHelper array(property, value);
		for (int32 index = 0, count = array.Num(); index < count; ++index)
		{
			Reaim(*place.Inner[0], array.GetRawPtr(index));
		}
		return false;
	}
	case EReferenceKind::Set:
	{
		const FScriptSetHelper set(static_cast<const FSetProperty*>(place.Property), value);
		bool changed = false;
		for (int32 index = 0, end = set.GetMaxIndex(); index < end; ++index)
		{
			changed |= set.IsValidIndex(index) && Reaim(*place.Inner[0], set.GetElementPtr(index));
		}
		if (changed)
		{
			set.Rehash();
		}
		return false;
	}
	case EReferenceKind::Map:
	{
		const FScriptMapHelper map(static_cast<const FMapProperty*>(place.Property), value);
		bool changed = false;
		for (int32 index = 0, end = map.GetMaxIndex(); index < end; ++index)
		{
			if (!map.IsValidIndex(index))
			{
				continue;
			}
			changed |= place.Inner[0] && Reaim(*place.Inner[0], map.GetKeyPtr(index));
			if (place.Inner[1])
			{
				Reaim(*place.Inner[1], map.GetValuePtr(index));
			}
		}
		if (changed)
		{
			map.Rehash();
		}
		return false;
	}
	case EReferenceKind::Reporter:
		return false;
	}
	return false;
}
