#pragma once

#include "Algo/Range.h"

namespace Algo
{
	template <typename Range>
	void Reverse(Range&& range)
	{
		auto* const items = GetData(range);
		for (auto first = 0 * GetNum(range), last = GetNum(range) - 1; first < last; ++first, --last)
		{
			::Swap(items[first], items[last]);
		}
	}
}
