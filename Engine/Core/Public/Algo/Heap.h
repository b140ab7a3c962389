#pragma once

#include "Templates/Utility.h"

// Binary heap in an array. The first element comes before all others in the order of the predicate.

namespace Algo::Private
{
	/** Moves the element at `index` down until no child comes before it. */
	template <typename T, typename SizeType, typename Predicate>
	void SiftDown(T* items, SizeType index, SizeType num, Predicate& before)
	{
		for (;;)
		{
			SizeType child = index * 2 + 1;
			if (child >= num)
			{
				return;
			}
			if (child + 1 < num && before(items[child + 1], items[child]))
			{
				++child;
			}
			if (!before(items[child], items[index]))
			{
				return;
			}
			::Swap(items[index], items[child]);
			index = child;
		}
	}

	/** Moves the element at `index` up while it comes before its parent. Returns its new index. */
	template <typename T, typename SizeType, typename Predicate>
	SizeType SiftUp(T* items, SizeType index, Predicate& before)
	{
		while (index > 0)
		{
			const SizeType parent = (index - 1) / 2;
			if (!before(items[index], items[parent]))
			{
				break;
			}
			::Swap(items[index], items[parent]);
			index = parent;
		}
		return index;
	}

	template <typename T, typename SizeType, typename Predicate>
	void Heapify(T* items, SizeType num, Predicate& before)
	{
		for (SizeType index = num / 2; index-- > 0;)
		{
			SiftDown(items, index, num, before);
		}
	}
}
