#pragma once

#include "Algo/Heap.h"
#include "Algo/Range.h"
#include "Templates/Invoke.h"
#include "Templates/Less.h"

// In-place sorting. An inconsistent predicate gives an undefined order, but never an access outside the array.

namespace Algo::Private
{
	template <typename T, typename SizeType, typename Predicate>
	void InsertionSort(T* items, SizeType num, Predicate& before)
	{
		for (SizeType index = 1; index < num; ++index)
		{
			if (before(items[index], items[index - 1]))
			{
				T item = static_cast<T&&>(items[index]);
				SizeType place = index;
				do
				{
					items[place] = static_cast<T&&>(items[place - 1]);
					--place;
				} while (place > 0 && before(item, items[place - 1]));
				items[place] = static_cast<T&&>(item);
			}
		}
	}

	template <typename T, typename SizeType, typename Predicate>
	void HeapSort(T* items, SizeType num, Predicate& before)
	{
		auto after = [&before](const T& a, const T& b) { return before(b, a); };
		Heapify(items, num, after);
		for (SizeType last = num - 1; last > 0; --last)
		{
			::Swap(items[0], items[last]);
			SiftDown(items, SizeType(0), last, after);
		}
	}

	/** Quicksort that switches to heapsort after too many uneven splits, so that no input takes quadratic time. */
	template <typename T, typename SizeType, typename Predicate>
	void IntroSort(T* items, SizeType num, Predicate& before, int32 splitsLeft)
	{
		constexpr SizeType SmallNum = 16;
		while (num > SmallNum)
		{
			if (splitsLeft-- == 0)
			{
				HeapSort(items, num, before);
				return;
			}

			// Uses the median of three elements as the pivot. The pivot stays at index 0 during the partition.
			SizeType middle = num / 2;
			const SizeType last = num - 1;
			if (before(items[middle], items[0]))
			{
				middle = before(items[0], items[last]) ? 0 : before(items[middle], items[last]) ? last : middle;
			}
			else
			{
				middle = before(items[middle], items[last]) ? middle : before(items[0], items[last]) ? last : 0;
			}
			if (middle != 0)
			{
				::Swap(items[0], items[middle]);
			}

			SizeType low = 1;
			SizeType high = last;
			for (;;)
			{
				while (low <= high && before(items[low], items[0]))
				{
					++low;
				}
				while (low <= high && before(items[0], items[high]))
				{
					--high;
				}
				if (low >= high)
				{
					break;
				}
				::Swap(items[low++], items[high--]);
			}
			if (high != 0)
			{
				::Swap(items[0], items[high]);
			}

			// Recurses into the smaller part and continues the loop with the larger one, so that the stack stays shallow.
			const SizeType right = num - high - 1;
			if (high < right)
			{
				IntroSort(items, high, before, splitsLeft);
				items += high + 1;
				num = right;
			}
			else
			{
				IntroSort(items + high + 1, right, before, splitsLeft);
				num = high;
			}
		}
		InsertionSort(items, num, before);
	}

	template <typename T, typename SizeType, typename Predicate>
	void Sort(T* items, SizeType num, Predicate&& before)
	{
		if (num > 1)
		{
			IntroSort(items, num, before, 2 * (63 - __builtin_clzll(uint64(num))));
		}
	}
}

namespace Algo
{
	/** Equal elements may change their order. */
	template <typename Range, typename Predicate = TLess<>>
	void Sort(Range&& range, Predicate before = {})
	{
		Private::Sort(GetData(range), GetNum(range), before);
	}

}
