#pragma once

#include "Algo/Sort.h"
#include "Templates/MemoryOps.h"

// Stable sorting: equal elements keep their order. An inconsistent predicate gives an undefined order, but never an access
// outside the array.

namespace Algo::Private
{
	/** Temporary copy of the first of two sorted parts, while both parts are merged into the array. */
	template <typename T>
	class TMergeBuffer
	{
	public:
		explicit TMergeBuffer(int64 size) : Items(static_cast<T*>(FMemory::Malloc(SIZE_T(size) * sizeof(T), alignof(T)))) {}
		~TMergeBuffer()
		{
			Clear();
			FMemory::Free(static_cast<void*>(Items));
		}
		TMergeBuffer(const TMergeBuffer&) = delete;
		TMergeBuffer& operator=(const TMergeBuffer&) = delete;

		T* Fill(T* from, int64 count)
		{
			for (; Num < count; ++Num)
			{
				::new (static_cast<void*>(Items + Num)) T(static_cast<T&&>(from[Num]));
			}
			return Items;
		}
		void Clear()
		{
			DestructItems(Items, Num);
			Num = 0;
		}

	private:
		T* Items;
		int64 Num = 0;
	};

	/** Merges two sorted parts of an array, [0, middle) and [middle, num). */
	template <typename T, typename Predicate>
	void Merge(T* items, int64 middle, int64 num, Predicate& before, TMergeBuffer<T>& buffer)
	{
		if (!before(items[middle], items[middle - 1]))
		{
			return;
		}
		T* left = buffer.Fill(items, middle);
		T* const leftEnd = left + middle;
		T* right = items + middle;
		T* const rightEnd = items + num;
		for (; left != leftEnd; ++items)
		{
			*items = right != rightEnd && before(*right, *left) ? static_cast<T&&>(*right++) : static_cast<T&&>(*left++);
		}
		buffer.Clear();
	}

	template <typename T, typename Predicate>
	void StableSort(T* items, int64 num, Predicate&& before)
	{
		constexpr int64 RunLength = 16;
		for (int64 start = 0; start < num; start += RunLength)
		{
			InsertionSort(items + start, num - start < RunLength ? num - start : RunLength, before);
		}
		if (num > RunLength)
		{
			TMergeBuffer<T> buffer(num);
			for (int64 length = RunLength; length < num; length *= 2)
			{
				for (int64 start = 0; start + length < num; start += 2 * length)
				{
					Merge(items + start, length, num - start < 2 * length ? num - start : 2 * length, before, buffer);
				}
			}
		}
	}
}

namespace Algo
{
	template <typename Range, typename Predicate = TLess<>>
	void StableSort(Range&& range, Predicate before = {})
	{
		Private::StableSort(GetData(range), GetNum(range), before);
	}

	template <typename Range, typename Projection, typename Predicate = TLess<>>
	void StableSortBy(Range&& range, Projection projection, Predicate before = {})
	{
		Private::StableSort(GetData(range), GetNum(range),
			[&](const auto& a, const auto& b) { return before(Invoke(projection, a), Invoke(projection, b)); });
	}
}
