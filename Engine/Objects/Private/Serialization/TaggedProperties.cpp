#include "Misc/OutputDevice.h"
#include "Serialization/Archive.h"
#include "UObject/PropertyTag.h"
#include "UObject/StructOps.h"
#include "UObject/StructLayout.h"

// The layout of a list of tagged properties. Little-endian; names go through the archive's own operator.
//
//   for each value:
//     name    Name          the property
//     name    Type          its kind, "FloatProperty"
//     uint8   flags         ETagFlags
//     name    Detail        with HasDetail: see FPropertyTag
//     uint32  ArrayIndex    with HasArrayIndex: 1 and above
//     int32   Size          bytes that follow; -1 when the writer could not go back to note them
//     ...     the value     as FProperty::SerializeItem has it
//   name      "None"        the end
//
// So a reader that knows nothing of the type can walk from tag to tag to the end. Version 1. Another layout would take a new flag.

namespace
{
	enum ETagFlags : uint8
	{
		HasArrayIndex = 1,
		HasDetail = 2,
		KnownFlags = HasArrayIndex | HasDetail,
	};
	constexpr int32 UnknownSize = -1;

	bool BelongsIn(const FArchive& ar, const FStructLayout& layout, const FProperty* property)
	{
		return !ar.IsSaveGame() || layout.bSavedWhole || property->HasAnyPropertyFlags(CPF_SaveGame);
	}

	void WriteValue(FArchive& ar, const FStructLayout::FStored& stored, int32 element, void* value, const void* defaults)
	{
		FName name = stored.Name;
		FName type = stored.Type;
		uint8 flags = (element ? HasArrayIndex : 0) | (stored.Detail.IsNone() ? 0 : HasDetail);
		ar << name << type << flags;
		if (flags & HasDetail)
		{
			FName detail = stored.Detail;
			ar << detail;
		}
		if (flags & HasArrayIndex)
		{
			ar << element;
		}

		int32 size = stored.FixedSize ? stored.FixedSize : UnknownSize;
		const int64 sizePosition = stored.FixedSize ? -1 : ar.Tell();
		ar << size;
		const int64 start = sizePosition >= 0 ? ar.Tell() : 0;
		stored.Property->SerializeItem(ar, value, defaults);
		if (sizePosition >= 0)
		{
			const int64 end = ar.Tell();
			size = int32(end - start);
			ar.Seek(sizePosition);
			ar << size;
			ar.Seek(end);
		}
	}

	void WriteAll(FArchive& ar, const FStructLayout& layout, uint8* data, const UStruct* defaultsType, const uint8* defaults)
	{
		for (const FStructLayout::FStored& stored : layout.Stored)
		{
			const FProperty* const property = stored.Property;
			if (property->HasAnyPropertyFlags(CPF_Deprecated) || !BelongsIn(ar, layout, property))
			{
				continue;
			}
			const bool hasDefault = defaults && defaultsType->IsChildOf(property->GetOwnerStruct());
			for (int32 element = 0; element < property->ArrayDim; ++element)
			{
				if (!hasDefault || !property->Identical_InContainer(data, defaults, element))
				{
					WriteValue(ar, stored, element, property->ContainerPtrToValuePtr<void>(data, element),
						hasDefault ? property->ContainerPtrToValuePtr<void>(defaults, element) : nullptr);
				}
			}
		}
		FName end;
		ar << end;
	}

	/** False at the end of the list, and when it makes no sense any more. */
	bool ReadTag(FArchive& ar, FPropertyTag& tag)
	{
		tag = FPropertyTag();
		ar << tag.Name;
		if (ar.IsError() || tag.Name.IsNone())
		{
			return false;
		}
		uint8 flags = 0;
		ar << tag.Type << flags;
		if (flags & HasDetail)
		{
			ar << tag.Detail;
		}
		if (flags & HasArrayIndex)
		{
			ar << tag.ArrayIndex;
		}
		ar << tag.Size;
		const int64 left = ar.BytesLeft();
		if ((flags & ~KnownFlags) != 0 || tag.Size < UnknownSize || (left >= 0 && tag.Size > left))
		{
			ar.SetError();
		}
		return !ar.IsError();
	}

	/** The property that a tag means. Data mostly come in the order of the properties, so the search begins at the next one. */
	const FStructLayout::FStored* FindStored(const FStructLayout& layout, FName name, int32& next)
	{
		for (int32 tried = 0, count = layout.Stored.Num(); tried < count; ++tried)
		{
			next = next < count ? next : 0;
			const FStructLayout::FStored& stored = layout.Stored[next++];
			if (stored.Name == name)
			{
				return &stored;
			}
		}
		return nullptr;
	}

	void ReadAll(FArchive& ar, const FStructLayout& layout, uint8* data)
	{
		int32 next = 0;
		FPropertyTag tag;
		while (ReadTag(ar, tag))
		{
			const int64 start = ar.Tell();
			const FStructLayout::FStored* const stored = FindStored(layout, tag.Name, next);
			const FProperty* const property = stored ? stored->Property : nullptr;
			bool isRead = false;
			if (property && tag.ArrayIndex >= 0 && tag.ArrayIndex < property->ArrayDim && BelongsIn(ar, layout, property))
			{
				// The next tag may be another element of the same array.
				next -= property->ArrayDim > 1;
				void* const value = property->ContainerPtrToValuePtr<void>(data, tag.ArrayIndex);
				if (tag.Type == stored->Type && tag.Detail == stored->Detail)
				{
					property->SerializeItem(ar, value);
					isRead = true;
				}
				else if (const FStructProperty* const structProperty = CastField<FStructProperty>(property))
				{
					const auto convert = structProperty->Struct->GetOps().SerializeFromMismatchedTag;
					isRead = convert && convert(tag, ar, value);
				}
			}

			if (start >= 0 && tag.Size != UnknownSize)
			{
				// A reader of its own may have left something, and a skipped value all.
				if (!ar.IsError() && ar.Tell() != start + tag.Size)
				{
					ar.Seek(start + tag.Size);
				}
			}
			else if (!isRead)
			{
				// Nobody knows where the next one begins.
				ar.SetError();
			}
		}
	}
}

void UStruct::SerializeTaggedProperties(FArchive& ar, uint8* data, const UStruct* defaultsStruct, const uint8* defaults) const
{
	const FStructLayout& layout = FStructLayout::Get(this);
	if (ar.IsLoading())
	{
		ReadAll(ar, layout, data);
	}
	else if (ar.IsSaving())
	{
		WriteAll(ar, layout, data, defaultsStruct, defaults);
	}
	else
	{
		// It only looks at the values.
		for (const FStructLayout::FStored& stored : layout.Stored)
		{
			for (int32 element = 0; element < stored.Property->ArrayDim; ++element)
			{
				stored.Property->SerializeItem(ar, stored.Property->ContainerPtrToValuePtr<void>(data, element));
			}
		}
	}
}

void UObject::Serialize(FArchive& archive)
{
	GetClass()->SerializeTaggedProperties(archive, reinterpret_cast<uint8*>(this), nullptr, nullptr);
}
