#include "Math/MathUtility.h"
#include "Misc/OutputDevice.h"
#include "Serialization/Archive.h"
#include "Serialization/TaggedRows.h"
#include "UObject/PropertyTag.h"
#include "UObject/StructLayout.h"
#include "UObject/StructOps.h"

#include <type_traits>

// Format of a list of tagged properties. Little-endian. Names are written with the archive's own operator.
//
//   for each value:
//     name    Name          name of the property
//     name    Type          type of the property, for example "FloatProperty"
//     uint8   flags         ETagFlags
//     name    Detail        only with HasDetail: see FPropertyTag
//     uint32  ArrayIndex    only with HasArrayIndex: 1 and above
//     int32   Size          size of the value in bytes; -1 if the writer could not seek back to store it
//     ...     the value     as written by FProperty::SerializeItem
//   name      "None"        end of the list
//
// A reader that does not know the type can therefore skip from tag to tag up to the end.
//
// An array of structs has one such list for all its elements:
//
//   uint8     1             0 for structs with custom serialization: only the count and the elements follow
//   int32     Count         if it is 0, nothing follows
//   ...       the list      after each tag, the values of that member for all elements; members that are structs are written
//                           as uint8 and list, without the count
//   ...       zeros         up to one byte for each element, so that a false count can be detected
//
// This is version 1. Another format needs a new flag, or a new number before an array.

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

	/** Serializes the same numeric member of many structs. The numbers are contiguous in the archive, but not in memory. */
	template <typename T>
	void SerializeNumberColumn(FArchive& ar, const FRows& values)
	{
		T chunk[64];
		for (int32 done = 0, count; done < values.Count; done += count)
		{
			count = FMath::Min(values.Count - done, int32(UE_ARRAY_COUNT(chunk)));
			for (int32 index = 0; index < count; ++index)
			{
				chunk[index] = *reinterpret_cast<const T*>(values[done + index]);
			}
			ar.SerializeNumbers(chunk, count, sizeof(T));
			for (int32 index = 0; ar.IsLoading() && index < count; ++index)
			{
				*reinterpret_cast<T*>(values[done + index]) = chunk[index];
			}
		}
	}

	/** Serializes one member of a struct. If `values` contains several structs, serializes the same member of each struct. */
	void SerializeMember(FArchive& ar, const FStructLayout::FStored& stored, const FRows& values, const void* defaults = nullptr)
	{
		if (values.IsAlone())
		{
			return stored.Property->SerializeItem(ar, values.First, defaults);
		}
		switch (stored.FixedSize)
		{
		case 1:
			return SerializeNumberColumn<uint8>(ar, values);
		case 2:
			return SerializeNumberColumn<uint16>(ar, values);
		case 4:
			return SerializeNumberColumn<uint32>(ar, values);
		case 8:
			return SerializeNumberColumn<uint64>(ar, values);
		default:
			break;
		}
		const FStructProperty* const structProperty = CastField<FStructProperty>(stored.Property);
		if (structProperty && SerializeIsInRows(ar, structProperty->Struct))
		{
			return SerializeRows(ar, structProperty->Struct, values);
		}
		for (int32 index = 0; index < values.Count && !ar.IsError(); ++index)
		{
			stored.Property->SerializeItem(ar, values[index]);
		}
	}

	FRows GetMember(const FRows& rows, const FProperty* property, int32 element)
	{
		return {property->ContainerPtrToValuePtr<uint8>(rows.First, element), rows.Count, rows.Stride};
	}

	void WriteTagged(FArchive& ar, const FStructLayout::FStored& stored, int32 element, const FRows& values, const void* defaults)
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

		int32 size = stored.FixedSize ? stored.FixedSize * values.Count : UnknownSize;
		const int64 sizePosition = stored.FixedSize ? -1 : ar.Tell();
		ar << size;
		const int64 start = sizePosition >= 0 ? ar.Tell() : 0;
		SerializeMember(ar, stored, values, defaults);
		if (sizePosition >= 0)
		{
			const int64 end = ar.Tell();
			size = int32(end - start);
			ar.Seek(sizePosition);
			ar << size;
			ar.Seek(end);
		}
	}

	void WriteAll(
		FArchive& ar, const FStructLayout& layout, const FRows& rows, const UStruct* defaultsType, const uint8* defaults)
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
				if (!hasDefault || !property->Identical_InContainer(rows.First, defaults, element))
				{
					WriteTagged(ar, stored, element, GetMember(rows, property, element),
						hasDefault ? property->ContainerPtrToValuePtr<void>(defaults, element) : nullptr);
				}
			}
		}
		FName end;
		ar << end;
	}

	/** Reads the name, type and size of the next value. Returns false at the end, or if the data is invalid. */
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

	/** Finds the property with this name. Begins at the index `next`, because saved values usually have the same order. */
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

	template <typename T>
	void ReadResized(FArchive& ar, const FNumericProperty* property, const FRows& values)
	{
		for (int32 index = 0; index < values.Count; ++index)
		{
			T stored{};
			ar << stored;
			if constexpr (std::is_floating_point_v<T>)
			{
				property->SetFloatingPointPropertyValue(values[index], stored);
			}
			else
			{
				const int64 before = property->GetSignedIntPropertyValue(values[index]);
				property->SetIntPropertyValue(values[index], int64(stored));
				if (property->GetSignedIntPropertyValue(values[index]) != int64(stored))
				{
					property->SetIntPropertyValue(values[index], before); // too large for the member
				}
			}
		}
	}

	/** Reads a number that was saved with another type or size than the member has now. */
	bool ReadResizedNumber(FArchive& ar, const FPropertyTag& tag, const FNumericProperty* property, const FRows& values)
	{
		using FReader = void (*)(FArchive&, const FNumericProperty*, const FRows&);
		struct FKind
		{
			const TCHAR* Type;
			FReader Read;
			bool IsFloatingPoint = false;
		};
		static const FKind kinds[] = {{TEXT("Int8Property"), &ReadResized<int8>}, {TEXT("ByteProperty"), &ReadResized<uint8>},
			{TEXT("Int16Property"), &ReadResized<int16>}, {TEXT("UInt16Property"), &ReadResized<uint16>},
			{TEXT("IntProperty"), &ReadResized<int32>}, {TEXT("UInt32Property"), &ReadResized<uint32>},
			{TEXT("Int64Property"), &ReadResized<int64>}, {TEXT("UInt64Property"), &ReadResized<uint64>},
			{TEXT("FloatProperty"), &ReadResized<float>, true}, {TEXT("DoubleProperty"), &ReadResized<double>, true}};
		for (const FKind& kind : kinds)
		{
			if (tag.Type == kind.Type && tag.Detail.IsNone() && !property->IsEnum() &&
				kind.IsFloatingPoint == property->IsFloatingPoint())
			{
				kind.Read(ar, property, values);
				return true;
			}
		}
		return false;
	}

	/** Reads a value that was saved with another type. Returns false if the value cannot be converted. */
	bool ReadMismatched(FArchive& ar, const FPropertyTag& tag, const FProperty* property, const FRows& values)
	{
		if (const FNumericProperty* const number = CastField<FNumericProperty>(property))
		{
			return ReadResizedNumber(ar, tag, number, values);
		}
		const FStructProperty* const structProperty = CastField<FStructProperty>(property);
		const auto convert = structProperty ? structProperty->Struct->GetOps().SerializeFromMismatchedTag : nullptr;
		bool isRead = convert != nullptr;
		for (int32 index = 0; isRead && index < values.Count; ++index)
		{
			isRead = convert(tag, ar, values[index]);
		}
		return isRead;
	}

	void ReadAll(FArchive& ar, const FStructLayout& layout, const FRows& rows)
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
				// In a fixed array, goes back to the same property, because the next value may be another element.
				next -= property->ArrayDim > 1;
				const FRows values = GetMember(rows, property, tag.ArrayIndex);
				isRead = tag.Type == stored->Type && tag.Detail == stored->Detail;
				if (isRead)
				{
					SerializeMember(ar, *stored, values);
				}
				else
				{
					isRead = ReadMismatched(ar, tag, property, values);
				}
			}

			if (start >= 0 && tag.Size != UnknownSize)
			{
				// Moves to the next tag, even if the value was not read completely.
				if (!ar.IsError() && ar.Tell() != start + tag.Size)
				{
					ar.Seek(start + tag.Size);
				}
			}
			else if (!isRead)
			{
				// The value was not read and its size is unknown, so the next tag cannot be found.
				ar.SetError();
			}
		}
	}
}

bool SerializeIsInRows(FArchive& ar, const UScriptStruct* type)
{
	uint8 isInRows = !type->GetOps().Serialize;
	ar << isInRows;
	if (isInRows > 1)
	{
		ar.SetError();
	}
	return isInRows == 1;
}

void SerializeRows(FArchive& ar, const UScriptStruct* type, const FRows& rows)
{
	if (rows.Count == 0)
	{
		return;
	}
	const int64 start = ar.Tell();
	const FStructLayout& layout = FStructLayout::Get(type);
	if (ar.IsLoading())
	{
		ReadAll(ar, layout, rows);
	}
	else
	{
		WriteAll(ar, layout, rows, nullptr, nullptr);
	}
	for (int64 end = ar.Tell(); start >= 0 && end < start + rows.Count && !ar.IsError(); ++end)
	{
		uint8 zero = 0;
		ar << zero;
	}
	const auto postSerialize = type->GetOps().PostSerialize;
	for (int32 index = 0; ar.IsLoading() && postSerialize && index < rows.Count; ++index)
	{
		postSerialize(ar, rows[index]);
	}
}

void UStruct::SerializeTaggedProperties(FArchive& ar, uint8* data, const UStruct* defaultsStruct, const uint8* defaults) const
{
	const FStructLayout& layout = FStructLayout::Get(this);
	if (ar.IsLoading())
	{
		ReadAll(ar, layout, {data, 1, 0});
	}
	else if (ar.IsSaving())
	{
		WriteAll(ar, layout, {data, 1, 0}, defaultsStruct, defaults);
	}
	else
	{
		// The archive neither loads nor saves. It only reads the values in memory, for example to find references.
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
