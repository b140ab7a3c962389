#pragma once

#include "Algo/Reverse.h"
#include "Containers/Array.h"
#include "Containers/Map.h"

enum EGraphAStarResult
{
	/** One of the ends is no node. */
	SearchFail,
	SearchSuccess,
	GoalUnreachable,
	/** The way found seems to have no end. */
	InfiniteLoop
};

struct FGraphAStarDefaultPolicy
{
	/** Room made beforehand. */
	static constexpr int32 NodePoolSize = 64;
	/** A way of so many steps is taken for a circle. */
	static constexpr int32 FatalPathLength = 10000;
};

/**
 * Finds the cheapest way through any graph.
 *
 * The graph names its nodes `FNodeRef`: values that can be compared and hashed, all their fields counting. It answers `IsValidRef(node)`,
 * `GetNeighbourCount(node)` and `GetNeighbour(node, index)`, which may give an invalid one. The filter answers `GetHeuristicScale()`,
 * `GetHeuristicCost(from, to)`, `GetTraversalCost(from, to)`, `IsTraversalAllowed(from, to)` and `WantsPartialSolution()`. No way is
 * cheaper than the heuristic says, or a dearer one may be found. Among equal ones the same is found each time.
 */
template <typename TGraph, typename TPolicy = FGraphAStarDefaultPolicy, typename TNode = typename TGraph::FNodeRef>
class FGraphAStar
{
public:
	explicit FGraphAStar(const TGraph& graph) : Graph(graph)
	{
		Steps.Reserve(TPolicy::NodePoolSize);
		Known.Reserve(TPolicy::NodePoolSize);
	}

	/**
	 * The path leaves the start out and ends with the goal; it is empty when the two are the same. Where the goal cannot be reached, the
	 * filter may want the way to the place that seems nearest to it.
	 */
	template <typename TFilter>
	EGraphAStarResult FindPath(const TNode& start, const TNode& goal, const TFilter& filter, TArray<TNode>& outPath)
	{
		outPath.Reset();
		Steps.Reset();
		Known.Reset();
		Open.Reset();
		if (!Graph.IsValidRef(start) || !Graph.IsValidRef(goal))
		{
			return SearchFail;
		}
		if (start == goal)
		{
			return SearchSuccess;
		}
		const auto estimate = [&](const TNode& node)
		{ return float(filter.GetHeuristicCost(node, goal) * filter.GetHeuristicScale()); };

		int32 nearest = Reach(start, INDEX_NONE, 0.f, estimate(start));
		while (!Open.IsEmpty())
		{
			FOpen next;
			Open.HeapPop(next, false);
			if (Steps[next.Step].bIsClosed)
			{
				// A cheaper way there has been gone already
				continue;
			}
			Steps[next.Step].bIsClosed = true;
			const TNode from = Steps[next.Step].Node;
			if (from == goal)
			{
				return BuildPath(next.Step, outPath) ? SearchSuccess : InfiniteLoop;
			}
			if (Steps[next.Step].Estimate < Steps[nearest].Estimate)
			{
				nearest = next.Step;
			}
			for (int32 index = 0, count = Graph.GetNeighbourCount(from); index < count; ++index)
			{
				const TNode to = Graph.GetNeighbour(from, index);
				if (Graph.IsValidRef(to) && !(to == from) && filter.IsTraversalAllowed(from, to))
				{
					const float cost = Steps[next.Step].Cost + float(filter.GetTraversalCost(from, to));
					const int32* const known = Known.Find(to);
					if (!known || cost < Steps[*known].Cost)
					{
						Reach(to, next.Step, cost, known ? Steps[*known].Estimate : estimate(to));
					}
				}
			}
		}
		if (filter.WantsPartialSolution() && !BuildPath(nearest, outPath))
		{
			return InfiniteLoop;
		}
		return GoalUnreachable;
	}

private:
	/** A node as it was reached; one that is reached more cheaply later is another step. */
	struct FStep
	{
		TNode Node;
		int32 Previous;
		/** From the start. */
		float Cost;
		/** To the goal. */
		float Estimate;
		bool bIsClosed;
	};
	struct FOpen
	{
		float Total = 0.f;
		int32 Step = INDEX_NONE;

		bool operator<(const FOpen& other) const { return Total != other.Total ? Total < other.Total : Step < other.Step; }
	};

	int32 Reach(const TNode& node, int32 previous, float cost, float estimate)
	{
		if (const int32* const dearer = Known.Find(node))
		{
			Steps[*dearer].bIsClosed = true;
		}
		const int32 step = Steps.Add({node, previous, cost, estimate, false});
		Known.Add(node, step);
		Open.HeapPush({cost + estimate, step});
		return step;
	}

	bool BuildPath(int32 last, TArray<TNode>& outPath) const
	{
		for (int32 step = last; Steps[step].Previous != INDEX_NONE; step = Steps[step].Previous)
		{
			if (outPath.Num() + 1 >= TPolicy::FatalPathLength)
			{
				outPath.Reset();
				return false;
			}
			outPath.Add(Steps[step].Node);
		}
		Algo::Reverse(outPath);
		return true;
	}

	const TGraph& Graph;
	TArray<FStep> Steps;
	/** The last step to each node. */
	TMap<TNode, int32> Known;
	TArray<FOpen> Open;
};
