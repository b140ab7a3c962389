#pragma once

// Serialization of containers: a count, then the elements. Include Serialization/Archive.h instead of this header.

#include "Containers/Array.h"
#include "Containers/Map.h"
#include "Containers/Set.h"
#include "Math/MathUtility.h"
#include "Misc/Optional.h"
#include "Serialization/Archive.h"
#include "Templates/Tuple.h"
#include "Templates/Utility.h"

/** Minimum size of a value in an archive, in bytes. Used to reject array sizes that exceed the remaining data. */
template <typename T>
inline constexpr int64 TMinArchiveBytes = CArchiveNumber<T> ? int64(sizeof(T)) : 1;
template <>
inline constexpr int64 TMinArchiveBytes<bool> = 4;
template <>
inline constexpr int64 TMinArchiveBytes<FString> = 4;

/** Serializes the elements [first, end) of an array. Numbers are copied as one block. */
template <typename T, typename Allocator>
void SerializeElements(FArchive& archive, TArray<T, Allocator>& array, int64 first, int64 end)
{
	if constexpr (CArchiveNumber<T>)
	{
		if (first != end)
		{
			archive.SerializeNumbers(array.GetData() + first, end - first, sizeof(T));
		}
	}
	else
	{
		for (T *element = array.GetData() + first, *last = array.GetData() + end; element != last && !archive.IsError();
			 ++element)
		{
			archive << *element;
		}
	}
}

template <typename T, typename Allocator>
FArchive& operator<<(FArchive& archive, TArray<T, Allocator>& array)
{
	using SizeType = decltype(array.Num());
	const int64 count = archive.SerializeCount(array.Num(), sizeof(SizeType) == 8, TMinArchiveBytes<T>, sizeof(T));
	if (!archive.IsLoading())
	{
		SerializeElements(archive, array, 0, count);
		return archive;
	}

	array.Reset();
	for (int64 done = 0; done < count && !archive.IsError();)
	{
		const int64 end = done + FMath::Max(FMath::Min(count - done, done), archive.GetLoadStep(count - done, sizeof(T)));
		if constexpr (CArchiveNumber<T>)
		{
			array.SetNumUninitialized(SizeType(end));
		}
		else
		{
			array.SetNum(SizeType(end));
		}
		SerializeElements(archive, array, done, end);
		done = end;
	}
	if (archive.IsError())
	{
		array.Empty();
	}
	return archive;
}

template <typename Key, typename Value>
FArchive& operator<<(FArchive& archive, TPair<Key, Value>& pair)
{
	return archive << pair.Key << pair.Value;
}

/** Sets and maps are stored in their iteration order. After loading, the order is the same. */
template <typename T, typename... Policies>
FArchive& operator<<(FArchive& archive, TSet<T, Policies...>& set)
{
	int64 count = archive.SerializeCount(set.Num(), false, TMinArchiveBytes<T>, sizeof(T));
	if (!archive.IsLoading())
	{
		for (auto element = set.begin(); count > 0; ++element, --count)
		{
			archive << const_cast<T&>(*element);
		}
		return archive;
	}

	set.Empty(int32(archive.GetLoadStep(count, sizeof(T))));
	for (; count > 0 && !archive.IsError(); --count)
	{
		T element{};
		archive << element;
		set.Add(MoveTemp(element));
	}
	if (archive.IsError())
	{
		set.Empty();
	}
	return archive;
}

template <typename Key, typename Value, typename... Policies>
FArchive& operator<<(FArchive& archive, TMap<Key, Value, Policies...>& map)
{
	constexpr int64 minBytes = TMinArchiveBytes<Key> + TMinArchiveBytes<Value>;
	int64 count = archive.SerializeCount(map.Num(), false, minBytes, sizeof(Key) + sizeof(Value));
	if (!archive.IsLoading())
	{
		for (auto pair = map.begin(); count > 0; ++pair, --count)
		{
			archive << const_cast<Key&>((*pair).Key) << (*pair).Value;
		}
		return archive;
	}

	map.Empty(int32(archive.GetLoadStep(count, sizeof(Key) + sizeof(Value))));
	for (; count > 0 && !archive.IsError(); --count)
	{
		Key key{};
		Value value{};
		archive << key << value;
		map.Add(MoveTemp(key), MoveTemp(value));
	}
	if (archive.IsError())
	{
		map.Empty();
	}
	return archive;
}

/** Serializes a bool that is true if there is a value, followed by the value. */
template <typename T>
FArchive& operator<<(FArchive& archive, TOptional<T>& optional)
{
	bool isSet = optional.IsSet();
	archive << isSet;
	if (archive.IsLoading())
	{
		optional.Reset();
		if (isSet && !archive.IsError())
		{
			optional.Emplace();
		}
	}
	if (optional.IsSet())
	{
		archive << optional.GetValue();
	}
	return archive;
}
