#include "HAL/Memory.h"
#include "Serialization/Archive.h"
#include "UObject/Property.h"
#include "UObject/PropertyText.h"
#include "UObject/StructOps.h"

FString UScriptStruct::GetStructCPPName() const
{
	return TEXT("F") + GetName();
}

void UScriptStruct::InitializeStruct(void* memory, int32 arrayDim) const
{
	// Sets all bytes to 0 first, because constructors do not set every member.
	uint8* value = static_cast<uint8*>(memory);
	FMemory::Memzero(value, SIZE_T(arrayDim) * Ops->Size);
	for (; !Ops->HasZeroConstructor && arrayDim > 0; --arrayDim, value += Ops->Size)
	{
		Ops->Construct(value);
	}
}

void UScriptStruct::DestroyStruct(void* memory, int32 arrayDim) const
{
	for (uint8* value = static_cast<uint8*>(memory); !Ops->IsPlainOldData && arrayDim > 0; --arrayDim, value += Ops->Size)
	{
		Ops->Destruct(value);
	}
}

void UScriptStruct::ClearScriptStruct(void* memory, int32 arrayDim) const
{
	DestroyStruct(memory, arrayDim);
	InitializeStruct(memory, arrayDim);
}

void UScriptStruct::CopyScriptStruct(void* target, const void* source, int32 arrayDim) const
{
	uint8* to = static_cast<uint8*>(target);
	const uint8* from = static_cast<const uint8*>(source);
	for (; arrayDim > 0; --arrayDim, to += Ops->Size, from += Ops->Size)
	{
		Ops->Copy(to, from);
	}
}

bool UScriptStruct::CompareScriptStruct(const void* a, const void* b, uint32 portFlags) const
{
	if (Ops->Identical)
	{
		return Ops->Identical(a, b, portFlags);
	}
	for (TFieldIterator<FProperty> property(this); property; ++property)
	{
		for (int32 index = 0; index < property->ArrayDim; ++index)
		{
			if (!property->Identical_InContainer(a, b, index, portFlags))
			{
				return false;
			}
		}
	}
	return true;
}

uint32 UScriptStruct::GetStructTypeHash(const void* value) const
{
	checkf(Ops->GetTypeHash, TEXT("%s has no GetTypeHash, so it cannot be a key."), *GetName());
	return Ops->GetTypeHash(value);
}

void UScriptStruct::SerializeItem(FArchive& ar, void* value, const void* defaults) const
{
	const bool handled = Ops->Serialize && Ops->Serialize(ar, value);
	if (!handled && !ar.IsError())
	{
		SerializeTaggedProperties(ar, static_cast<uint8*>(value), defaults ? this : nullptr, static_cast<const uint8*>(defaults));
	}
	if (ar.IsLoading() && Ops->PostSerialize)
	{
		Ops->PostSerialize(ar, value);
	}
}

bool UScriptStruct::NetSerializeItem(FArchive& ar, UPackageMap* map, void* value) const
{
	bool success = true;
	if (Ops->NetSerialize)
	{
		return Ops->NetSerialize(ar, map, success, value) && success;
	}
	const TFieldIterator<FProperty> members(this);
	if (!members && Ops->Serialize)
	{
		Ops->Serialize(ar, value);
	}
	for (FProperty* member : members)
	{
		for (int32 index = 0; index < member->ArrayDim && !member->HasAnyPropertyFlags(CPF_RepSkip); ++index)
		{
			success &= member->NetSerializeItem(ar, map, member->ContainerPtrToValuePtr(value, index));
		}
	}
	return success;
}

void UScriptStruct::ExportText(FString& out, const void* value, const void* defaults, UObject* owner, uint32 portFlags) const
{
	if (Ops->ExportTextItem)
	{
		Ops->ExportTextItem(out, value, portFlags);
		return;
	}
	out.AppendChar('(');
	bool first = true;
	for (TFieldIterator<FProperty> property(this); property; ++property)
	{
		for (int32 index = 0; index < property->ArrayDim; ++index)
		{
			if (defaults && property->Identical_InContainer(value, defaults, index, portFlags))
			{
				continue;
			}
			out += first ? TEXT("") : TEXT(",");
			first = false;
			out += property->GetName();
			if (property->ArrayDim > 1)
			{
				out += FString::Printf(TEXT("[%d]"), index);
			}
			out.AppendChar('=');
			const void* const memberDefaults = defaults ? property->ContainerPtrToValuePtr(defaults, index) : nullptr;
			property->ExportTextItem(
				out, property->ContainerPtrToValuePtr(value, index), memberDefaults, owner, portFlags | PPF_Delimited);
		}
	}
	out.AppendChar(')');
}

const TCHAR* UScriptStruct::ImportText(
	const TCHAR* text, void* value, UObject* owner, uint32 portFlags, FOutputDevice* errors) const
{
	if (Ops->ImportTextItem)
	{
		const TCHAR* rest = text;
		if (Ops->ImportTextItem(rest, value, portFlags))
		{
			return rest;
		}
	}
	FPropertyText list(text);
	if (!list.Enter())
	{
		return nullptr;
	}
	while (!list.Leave())
	{
		FString name;
		int32 index = 0;
		if (!list.ReadMember(name, index))
		{
			return nullptr;
		}
		// Values for unknown members are skipped, because the members may have been removed or renamed.
		const FProperty* const property = FindPropertyByName(FName(*name, FNAME_Find));
		const bool read =
			property && index < property->ArrayDim
				? list.ReadValue(*property, property->ContainerPtrToValuePtr(value, index), owner, portFlags, errors)
				: list.SkipValue();
		if (!read)
		{
			return nullptr;
		}
	}
	return list.GetPosition();
}
