#pragma once

#include "Containers/ContainersFwd.h"
#include "Templates/MemoryOps.h"

/**
 * Heap memory for the elements of an array. Its only member is the pointer, because FScriptArray relies on that layout.
 *
 * Storage classes do not store the count or the capacity. The array passes both to them.
 */
template <typename T, typename SizeType>
class THeapStorage
{
public:
	static constexpr SizeType InlineMax = 0;

	FORCEINLINE T* GetData() const { return Data; }

	/** Changes the capacity to `max` elements. `num` is the number of elements that the storage contains. */
	void Resize(SizeType num, SizeType max)
	{
		if constexpr (MovesAsBytes<T>())
		{
			Data = static_cast<T*>(FMemory::Realloc(static_cast<void*>(Data), SIZE_T(max) * sizeof(T), alignof(T)));
		}
		else
		{
			T* moved = max ? static_cast<T*>(FMemory::Malloc(SIZE_T(max) * sizeof(T), alignof(T))) : nullptr;
			RelocateItems(moved, Data, num);
			FMemory::Free(Data);
			Data = moved;
		}
	}

	/** Takes the elements of `other`. This storage must be empty. */
	void TakeFrom(THeapStorage& other, SizeType)
	{
		Data = other.Data;
		other.Data = nullptr;
	}

	void Free() { FMemory::Free(static_cast<void*>(Data)); }

private:
	T* Data = nullptr;
};

/**
 * Stores up to NumInlineElements elements inside the array, or all of them on the heap. Must not contain pointers to itself, because arrays
 * are moved byte by byte.
 */
template <typename T, uint32 NumInlineElements>
class TInlineStorage
{
public:
	static constexpr int32 InlineMax = NumInlineElements;

	FORCEINLINE T* GetData() const { return Heap ? Heap : reinterpret_cast<T*>(const_cast<uint8*>(Inline)); }

	void Resize(int32 num, int32 max)
	{
		T* moved = max > InlineMax ? static_cast<T*>(FMemory::Malloc(SIZE_T(max) * sizeof(T), alignof(T))) : nullptr;
		if (moved || Heap)
		{
			RelocateItems(moved ? moved : reinterpret_cast<T*>(Inline), GetData(), num);
			FMemory::Free(static_cast<void*>(Heap));
			Heap = moved;
		}
	}

	void TakeFrom(TInlineStorage& other, int32 num)
	{
		Heap = other.Heap;
		if (!Heap)
		{
			RelocateItems(GetData(), other.GetData(), num);
		}
		other.Heap = nullptr;
	}

	void Free() { FMemory::Free(static_cast<void*>(Heap)); }

private:
	T* Heap = nullptr;
	alignas(T) uint8 Inline[NumInlineElements * sizeof(T)];
};

/** Allocator for containers that store their elements on the heap and use 32-bit indices. */
struct FDefaultAllocator
{
	using SizeType = int32;
	template <typename T>
	using ForElementType = THeapStorage<T, int32>;
};

/** Allocator for containers that store their elements on the heap and use 64-bit indices. */
struct FDefaultAllocator64
{
	using SizeType = int64;
	template <typename T>
	using ForElementType = THeapStorage<T, int64>;
};

/** Stores up to NumInlineElements elements inside the array. Allocates memory only if there are more. */
template <uint32 NumInlineElements>
struct TInlineAllocator
{
	using SizeType = int32;
	template <typename T>
	using ForElementType = TInlineStorage<T, NumInlineElements>;
};
