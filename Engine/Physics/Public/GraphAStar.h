#pragma once

#include "Algo/Reverse.h"
#include "Containers/Array.h"
#include "Containers/Map.h"

enum EGraphAStarResult
{
	/** The start or the goal is not a valid node. */
	SearchFail,
	SearchSuccess,
	GoalUnreachable,
	/** The path has more steps than FatalPathLength. */
	InfiniteLoop
};

struct FGraphAStarDefaultPolicy
{
	/** Number of nodes for which memory is reserved. */
	static constexpr int32 NodePoolSize = 64;
	/** Maximum number of steps in a path. Longer paths are treated as endless loops. */
	static constexpr int32 FatalPathLength = 10000;
};

/**
 * Finds the cheapest path through a graph with the A* algorithm. Equal searches always return the same path.
 *
 * The graph's `FNodeRef` needs comparison and a hash. The graph provides `IsValidRef(node)`, `GetNeighbourCount(node)` and
 * `GetNeighbour(node, index)`, which may return an invalid node.
 *
 * The filter provides `GetHeuristicScale()`, `GetHeuristicCost(from, to)`, `GetTraversalCost(from, to)`, `IsTraversalAllowed(from, to)` and
 * `WantsPartialSolution()`. If the heuristic cost is higher than the real cost, the path may not be the cheapest.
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
	 * Finds a path that contains the goal but not the start. Empty if both are equal. If the goal cannot be reached and
	 * WantsPartialSolution returns true, the path ends at the nearest node.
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
				// A cheaper path to this node was already found.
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
	/** A node with one path to it. A cheaper path found later adds another step for the same node. */
	struct FStep
	{
		TNode Node;
		int32 Previous;
		/** Cost of the path from the start to this node. */
		float Cost;
		/** Estimated cost of the path from this node to the goal. */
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
	/** Index in Steps of the cheapest step found so far to each node. */
	TMap<TNode, int32> Known;
	TArray<FOpen> Open;
};
