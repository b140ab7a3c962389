#pragma once

#include "Containers/ContainersFwd.h"
#include "Templates/MemoryOps.h"

/**
 * The elements of an array on the heap. Its only member is the pointer, which script arrays rely on.
 *
 * Storages know neither how many elements live in them nor how many fit: the array tells them.
 */
template <typename T, typename SizeType>
class THeapStorage
{
public:
	static constexpr SizeType InlineMax = 0;

	FORCEINLINE T* GetData() const { return Data; }

	/** Makes room for `max` elements, of which `num` are there. */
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

	/** Takes over the elements of another storage; this one must be empty. */
	void TakeFrom(THeapStorage& other, SizeType)
	{
		Data = other.Data;
		other.Data = nullptr;
	}

	void Free() { FMemory::Free(static_cast<void*>(Data)); }

private:
	T* Data = nullptr;
};

/** The first elements inside the array itself, all of them on the heap once they are more. Keeps no pointer into itself. */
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

/** Elements on the heap, counted in 32 bits. */
struct FDefaultAllocator
{
	using SizeType = int32;
	template <typename T>
	using ForElementType = THeapStorage<T, int32>;
};

/** Elements on the heap, counted in 64 bits. */
struct FDefaultAllocator64
{
	using SizeType = int64;
	template <typename T>
	using ForElementType = THeapStorage<T, int64>;
};

/** Room for some elements in the array itself: no allocation until there are more. */
template <uint32 NumInlineElements>
struct TInlineAllocator
{
	using SizeType = int32;
	template <typename T>
	using ForElementType = TInlineStorage<T, NumInlineElements>;
};
