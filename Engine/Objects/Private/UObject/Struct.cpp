#include "HAL/Memory.h"
#include "UObject/Property.h"
#include "UObject/ReferenceCollector.h"

UClass* UField::GetOwnerClass() const
{
	return IsA<UClass>() ? static_cast<UClass*>(const_cast<UField*>(this)) : GetTypedOuter<UClass>();
}

UStruct* UField::GetOwnerStruct() const
{
	return IsA<UStruct>() ? static_cast<UStruct*>(const_cast<UField*>(this)) : GetTypedOuter<UStruct>();
}

UStruct::~UStruct()
{
	FMemory::Free(Ancestors);
}

void UStruct::AddReferencedObjects(UObject* self, FReferenceCollector& collector)
{
	Super::AddReferencedObjects(self, collector);
	const UStruct* const type = static_cast<UStruct*>(self);
	const auto keep = [&collector](const UObject* object)
	{
		if (object)
		{
			collector.KeepObject(const_cast<UObject*>(object));
		}
	};
	keep(type->SuperStruct);
	// Keeps the overridden function alive, because an overriding function uses its parameters.
	keep(type->ChildProperties ? type->ChildProperties->GetOwnerStruct() : nullptr);
	for (const UField* function = type->Children; function; function = function->Next)
	{
		keep(function);
	}
}

FProperty* UStruct::FindPropertyByName(FName name) const
{
	for (TFieldIterator<FProperty> property(this); property; ++property)
	{
		if (property->GetFName() == name)
		{
			return *property;
		}
	}
	return nullptr;
}

void UStruct::AddProperty(FProperty* property)
{
	check(!Ancestors);
	FProperty** end = &ChildProperties;
	while (*end)
	{
		end = &(*end)->Next;
	}
	*end = property;
}

void UStruct::Link()
{
	check(!Ancestors);
	Depth = SuperStruct ? SuperStruct->Depth + 1 : 0;
	Ancestors = static_cast<const UStruct**>(FMemory::Malloc((Depth + 1) * sizeof(const UStruct*)));
	if (SuperStruct)
	{
		FMemory::Memcpy(Ancestors, SuperStruct->Ancestors, Depth * sizeof(const UStruct*));
	}
	Ancestors[Depth] = this;
}

void UStruct::InitializeStruct(void* memory, int32 arrayDim) const
{
	uint8* value = static_cast<uint8*>(memory);
	FMemory::Memzero(value, SIZE_T(arrayDim) * GetStructureSize());
	for (; arrayDim > 0; --arrayDim, value += GetStructureSize())
	{
		for (TFieldIterator<FProperty> property(this); property; ++property)
		{
			if (!property->HasAnyPropertyFlags(CPF_ZeroConstructor))
			{
				property->InitializeValue_InContainer(value);
			}
		}
	}
}

void UStruct::DestroyStruct(void* memory, int32 arrayDim) const
{
	for (uint8* value = static_cast<uint8*>(memory); arrayDim > 0; --arrayDim, value += GetStructureSize())
	{
		for (TFieldIterator<FProperty> property(this); property; ++property)
		{
			if (!property->HasAnyPropertyFlags(CPF_NoDestructor))
			{
				property->DestroyValue_InContainer(value);
			}
		}
	}
}
