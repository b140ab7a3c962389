#pragma once

#include "Algo/Range.h"
#include "Containers/Map.h"

enum class ETopologicalSort : int32
{
	None = 0,
	/** Sorts successfully even if there are cycles. Without this flag, a cycle makes the sort fail. */
	AllowCycles = 1 << 0,
};
ENUM_CLASS_FLAGS(ETopologicalSort)

namespace Algo
{
	/**
	 * Sorts elements so that each element comes after its dependencies. Otherwise keeps their order where possible.
	 *
	 * `getDependencies(element)` returns a range of elements. Dependencies outside `range` are ignored. Each element must occur only once.
	 *
	 * If there is a cycle, returns false and changes nothing. With AllowCycles, ignores one dependency in the cycle instead.
	 */
	template <typename Range, typename GetDependencies>
	bool KahnTopologicalSort(Range& range, GetDependencies getDependencies, ETopologicalSort flags = ETopologicalSort::None)
	{
		using ElementType = std::remove_cvref_t<decltype(*GetData(range))>;
		const int32 num = int32(GetNum(range));
		ElementType* const items = GetData(range);
		TMap<ElementType, int32> indices;
		indices.Reserve(num);
		for (int32 index = 0; index < num; ++index)
		{
			indices.Add(items[index], index);
		}

		// Depth-first search. Uses its own stack instead of recursion, because a chain of dependencies may be long.
		enum class EState : uint8
		{
			New,
			OnTheWay,
			Taken,
		};
		struct FStep
		{
			int32 Index;
			TArray<int32> Dependencies;
			int32 NumSeen = 0;
		};
		TArray<EState> states;
		states.SetNumZeroed(num);
		TArray<FStep> way;
		TArray<ElementType> sorted;
		sorted.Reserve(num);

		const auto goTo = [&](int32 index)
		{
			states[index] = EState::OnTheWay;
			FStep& step = way.Emplace_GetRef(FStep{index, {}});
			for (const auto& dependency : Invoke(getDependencies, AsConst(items[index])))
			{
				if (const int32* known = indices.Find(dependency))
				{
					step.Dependencies.Add(*known);
				}
			}
		};
		for (int32 first = 0; first < num; ++first)
		{
			if (states[first] == EState::New)
			{
				goTo(first);
			}
			while (!way.IsEmpty())
			{
				FStep& step = way.Last();
				if (step.NumSeen == step.Dependencies.Num())
				{
					states[step.Index] = EState::Taken;
					sorted.Add(items[step.Index]);
					way.Pop(false);
					continue;
				}
				const int32 next = step.Dependencies[step.NumSeen++];
				if (states[next] == EState::New)
				{
					goTo(next);
				}
				else if (states[next] == EState::OnTheWay && next != step.Index &&
						 !EnumHasAllFlags(flags, ETopologicalSort::AllowCycles))
				{
					return false;
				}
			}
		}
		for (int32 index = 0; index < num; ++index)
		{
			items[index] = static_cast<ElementType&&>(sorted[index]);
		}
		return true;
	}
}
