#include "UObject/Property.h"

#include "HAL/Memory.h"
#include "UObject/PropertyValue.h"

const FFieldClass* FProperty::StaticClass()
{
	static constexpr FFieldClass type(TEXT("Property"), StaticKinds);
	return &type;
}

FString FProperty::GetAuthoredName() const
{
	return AuthoredName ? FString(AuthoredName) : Name.ToString();
}

FString FProperty::GetPathName() const
{
	if (!Owner)
	{
		return GetName();
	}
	// As in object paths, a colon follows an owner that is directly inside a package. Otherwise, a dot.
	const UObject* const outer = Owner->GetOuter();
	const bool isTop = !outer || !outer->GetOuter();
	return Owner->GetPathName() + (isTop ? TEXT(":") : TEXT(".")) + GetName();
}

FString FProperty::GetFullName() const
{
	return GetClass()->GetName() + TEXT(" ") + GetPathName();
}

UClass* FProperty::GetOwnerClass() const
{
	return Owner ? Owner->GetOwnerClass() : nullptr;
}

bool FProperty::SameType(const FProperty* other) const
{
	return other && GetClass() == other->GetClass();
}

uint32 FProperty::GetValueTypeHash(const void* value) const
{
	checkf(false, TEXT("%s has no hash, so it cannot be a key."), *GetFullName());
	return 0;
}

void FProperty::ClearValue(void* value) const
{
	DestroyValue(value);
	FMemory::Memzero(value, ElementSize);
	InitializeValue(value);
}

void FProperty::InitializeValue_InContainer(void* container) const
{
	for (int32 index = 0; index < ArrayDim; ++index)
	{
		InitializeValue(ContainerPtrToValuePtr(container, index));
	}
}

void FProperty::DestroyValue_InContainer(void* container) const
{
	for (int32 index = 0; index < ArrayDim; ++index)
	{
		DestroyValue(ContainerPtrToValuePtr(container, index));
	}
}

void FProperty::CopyCompleteValue(void* target, const void* source) const
{
	for (int32 index = 0; index < ArrayDim; ++index)
	{
		const int32 offset = index * ElementSize;
		CopySingleValue(static_cast<uint8*>(target) + offset, static_cast<const uint8*>(source) + offset);
	}
}

void FProperty::CopyCompleteValue_InContainer(void* target, const void* source) const
{
	CopyCompleteValue(ContainerPtrToValuePtr(target), ContainerPtrToValuePtr(source));
}

bool FProperty::Identical_InContainer(const void* a, const void* b, int32 arrayIndex, uint32 portFlags) const
{
	const void* const value = ContainerPtrToValuePtr(a, arrayIndex);
	if (b)
	{
		return Identical(value, ContainerPtrToValuePtr(b, arrayIndex), portFlags);
	}
	const FPropertyValue empty(this);
	return Identical(value, empty.Get(), portFlags);
}

bool FProperty::NetSerializeItem(FArchive& ar, UPackageMap* map, void* value) const
{
	SerializeItem(ar, value);
	return true;
}

const TCHAR* FProperty::ImportText(const TCHAR* text, void* value, UObject* owner, uint32 portFlags, FOutputDevice* errors) const
{
	// Parses the text into a temporary value. So the property does not change if a part of the text is invalid.
	const FPropertyValue read(this);
	CopySingleValue(read.Get(), value);
	const TCHAR* const end = ImportTextItem(text, read.Get(), owner, portFlags, errors);
	if (end)
	{
		CopySingleValue(value, read.Get());
	}
	return end;
}

FPropertyValue::FPropertyValue(const FProperty* property) : Property(property)
{
	Memory = property->ElementSize <= int32(sizeof(Small)) ? Small
														   : FMemory::Malloc(property->ElementSize, property->GetMinAlignment());
	FMemory::Memzero(Memory, property->ElementSize);
	property->InitializeValue(Memory);
}

FPropertyValue::~FPropertyValue()
{
	Property->DestroyValue(Memory);
	if (Memory != Small)
	{
		FMemory::Free(Memory);
	}
}
