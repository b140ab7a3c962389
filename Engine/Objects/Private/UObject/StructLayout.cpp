#include "UObject/StructLayout.h"
#include "Misc/ScopeLock.h"
#include "UObject/Package.h"
#include "UObject/StructOps.h"

namespace
{
	/** Returns the references in an element of a container, or null if the element contains none. */
	const FReferenceMap* MapElement(const FProperty* element, bool strongOnly)
	{
		FReferenceMap* const map = new FReferenceMap;
		map->Add(element, 0, strongOnly);
		if (map->Places.IsEmpty())
		{
			delete map;
			return nullptr;
		}
		return map;
	}
}

void FReferenceMap::Add(const FProperty* property, uint32 base, bool strongOnly)
{
	const uint32 offset = base + property->GetOffset_ForInternal();
	FReferencePlace place{EReferenceKind::Object, offset, property->ArrayDim, property->ElementSize, property};

	if (const FStructProperty* const structProperty = CastField<FStructProperty>(property))
	{
		const auto report = structProperty->Struct->GetOps().AddStructReferencedObjects;
		for (int32 element = 0; element < property->ArrayDim; ++element)
		{
			for (TFieldIterator<FProperty> member(structProperty->Struct); member; ++member)
			{
				Add(*member, offset + element * property->ElementSize, strongOnly);
			}
			if (report && strongOnly)
			{
				Places.Add({EReferenceKind::Reporter, offset + element * property->ElementSize, 1, 0, property});
			}
		}
		return;
	}

	if (property->IsA<FObjectProperty>())
	{
		place.Kind = EReferenceKind::Object;
	}
	else if (property->IsA<FInterfaceProperty>())
	{
		place.Kind = EReferenceKind::Interface;
	}
	else if (property->IsA<FWeakObjectProperty>() && !strongOnly)
	{
		place.Kind = EReferenceKind::Weak;
	}
	else if (property->IsA<FDelegateProperty>() && !strongOnly)
	{
		place.Kind = EReferenceKind::Delegate;
	}
	else if (property->IsA<FMulticastDelegateProperty>() && !strongOnly)
	{
		place.Kind = EReferenceKind::MulticastDelegate;
	}
	else if (const FArrayProperty* const array = CastField<FArrayProperty>(property))
	{
		place.Kind = EReferenceKind::Array;
		place.Inner[0] = MapElement(array->Inner, strongOnly);
	}
	else if (const FSetProperty* const set = CastField<FSetProperty>(property))
	{
		place.Kind = EReferenceKind::Set;
		place.Inner[0] = MapElement(set->ElementProp, strongOnly);
	}
	else if (const FMapProperty* const map = CastField<FMapProperty>(property))
	{
		place.Kind = EReferenceKind::Map;
		place.Inner[0] = MapElement(map->KeyProp, strongOnly);
		place.Inner[1] = MapElement(map->ValueProp, strongOnly);
	}
	else
	{
		return;
	}

	const bool isContainer =
		place.Kind == EReferenceKind::Array || place.Kind == EReferenceKind::Set || place.Kind == EReferenceKind::Map;
	if (!isContainer || place.Inner[0] || place.Inner[1])
	{
		Places.Add(place);
	}
}

namespace
{
	/** Returns the text for FPropertyTag::Detail, for example "StructProperty:SplinePointData" for an array of structs. */
	FString DescribeDetail(const FProperty* property)
	{
		const auto describe = [](const FProperty* element)
		{
			FString text = element->GetClass()->GetName();
			const FString detail = DescribeDetail(element);
			return detail.IsEmpty() ? text : text + TEXT(":") + detail;
		};
		if (const FStructProperty* const structProperty = CastField<FStructProperty>(property))
		{
			return structProperty->Struct->GetName();
		}
		if (const FArrayProperty* const array = CastField<FArrayProperty>(property))
		{
			return describe(array->Inner);
		}
		if (const FSetProperty* const set = CastField<FSetProperty>(property))
		{
			return describe(set->ElementProp);
		}
		if (const FMapProperty* const map = CastField<FMapProperty>(property))
		{
			return describe(map->KeyProp) + TEXT(",") + describe(map->ValueProp);
		}
		return FString();
	}
}

void FStructLayout::FCopyPlan::Add(const FProperty* property)
{
	const FBoolProperty* const boolean = CastField<FBoolProperty>(property);
	if (!property->HasAnyPropertyFlags(CPF_IsPlainOldData) || (boolean && !boolean->IsNativeBool()))
	{
		Others.Add(property);
	}
	else
	{
		PlainRuns.Add({uint32(property->GetOffset_ForInternal()), uint32(property->GetSize())});
	}
}

/** Joins ranges that directly follow each other. If there is a gap between two ranges, its bytes must not be copied. */
void FStructLayout::FCopyPlan::JoinRuns()
{
	PlainRuns.Sort([](const FRun& a, const FRun& b) { return a.Offset < b.Offset; });
	int32 last = 0;
	for (int32 index = 1; index < PlainRuns.Num(); ++index)
	{
		const FRun run = PlainRuns[index];
		if (PlainRuns[last].Offset + PlainRuns[last].Size == run.Offset)
		{
			PlainRuns[last].Size += run.Size;
		}
		else
		{
			PlainRuns[++last] = run;
		}
	}
	PlainRuns.SetNum(PlainRuns.IsEmpty() ? 0 : last + 1);
}

FStructLayout::FStructLayout(const UStruct* type)
	: bSavedWhole(type->IsA<UScriptStruct>() && type->GetPackage()->GetFName() == FName(TEXT("/Script/Engine")))
{
	for (TFieldIterator<FProperty> property(type); property; ++property)
	{
		Strong.Add(*property, 0, true);
		All.Add(*property, 0, false);
		if (!property->HasAnyPropertyFlags(CPF_Transient))
		{
			const FString detail = DescribeDetail(*property);
			const bool isNumber = property->IsA<FNumericProperty>() || property->IsA<FEnumProperty>();
			Stored.Add({*property, property->GetFName(), property->GetClass()->GetFName(),
				detail.IsEmpty() ? FName() : FName(*detail), isNumber ? property->ElementSize : 0});
		}
		if (property->HasAnyPropertyFlags(CPF_Config | CPF_GlobalConfig))
		{
			Configured.Add(*property);
		}

		CopyOfAll.Add(*property);
		if (!property->HasAnyPropertyFlags(NotFromTemplate))
		{
			CopyOfTemplate.Add(*property);
		}
	}
	CopyOfAll.JoinRuns();
	CopyOfTemplate.JoinRuns();

	const auto isPointer = [](const FReferencePlace& place)
	{ return place.Kind == EReferenceKind::Object || place.Kind == EReferenceKind::Interface; };
	for (const FReferencePlace& place : Strong.Places)
	{
		const bool isArray = place.Kind == EReferenceKind::Array && place.Inner[0]->Places.Num() == 1 &&
							 static_cast<const FArrayProperty*>(place.Property)->Inner->ElementSize == sizeof(UObject*) &&
							 isPointer(place.Inner[0]->Places[0]);
		TArray<uint32>* const offsets = isPointer(place) ? &StrongPointers : isArray ? &StrongArrays : nullptr;
		if (!offsets)
		{
			StrongOthers.Places.Add(place);
		}
		for (uint32 element = 0; element < uint32(place.Count); ++element)
		{
			const uint32 offset = place.Offset + element * place.Stride;
			StrongLines.AddUnique(offset / PLATFORM_CACHE_LINE_SIZE * PLATFORM_CACHE_LINE_SIZE);
			if (offsets)
			{
				offsets->Add(offset);
			}
		}
	}
}

const FStructLayout& FStructLayout::Get(const UStruct* type)
{
	if (const FStructLayout* const known = __atomic_load_n(&type->Layout, __ATOMIC_ACQUIRE))
	{
		return *known;
	}
	static FCriticalSection lock;
	const FScopeLock scope(&lock);
	if (!type->Layout)
	{
		// A class without properties of its own uses the layout of its parent. Layouts are never freed.
		const UStruct* const parent = type->GetSuperStruct();
		const FStructLayout* const layout = parent && !type->ChildProperties ? &Get(parent) : new FStructLayout(type);
		__atomic_store_n(&type->Layout, layout, __ATOMIC_RELEASE);
	}
	return *type->Layout;
}
