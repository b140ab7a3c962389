#pragma once

#include "CoreTypes.h"

// Forward declarations of the containers, for headers that only mention them.

struct FDefaultAllocator;
struct FDefaultAllocator64;
struct FDefaultSetAllocator;
template <uint32 NumInlineElements>
struct TInlineAllocator;

template <typename T, typename Allocator = FDefaultAllocator>
class TArray;
template <typename T>
using TArray64 = TArray<T, FDefaultAllocator64>;
template <typename T, typename SizeType = int32>
class TArrayView;
template <typename T, typename SizeType = int32>
using TConstArrayView = TArrayView<const T, SizeType>;

template <typename T, bool AllowDuplicateKeys = false>
struct DefaultKeyFuncs;
template <typename T, typename KeyFuncs = DefaultKeyFuncs<T>, typename Allocator = FDefaultSetAllocator>
class TSet;

template <typename KeyType, typename ValueType, bool AllowDuplicateKeys>
struct TDefaultMapHashableKeyFuncs;
template <typename KeyType, typename ValueType, typename SetAllocator = FDefaultSetAllocator,
	typename KeyFuncs = TDefaultMapHashableKeyFuncs<KeyType, ValueType, false>>
class TMap;
template <typename KeyType, typename ValueType, typename SetAllocator = FDefaultSetAllocator,
	typename KeyFuncs = TDefaultMapHashableKeyFuncs<KeyType, ValueType, true>>
class TMultiMap;
