#include "GraphAStar.h"
#include "Math/MathUtility.h"

#include <gtest/gtest.h>

namespace
{
	/** A town with one-way and two-way streets of different length. Nodes are letters, and the heuristic uses their places on a line. */
	struct FTown
	{
		using FNodeRef = int32;
		struct FStreet
		{
			char From, To;
			float Length;
		};
		TArray<FStreet> Streets;

		bool IsValidRef(int32 node) const { return node != INDEX_NONE; }
		int32 GetNeighbourCount(int32) const { return Streets.Num(); }
		/** Returns an invalid node if the street does not begin here. */
		int32 GetNeighbour(int32 node, int32 index) const { return Streets[index].From == node ? Streets[index].To : INDEX_NONE; }
	};

	struct FWalker
	{
		const FTown& Town;
		bool bWantsPartialSolution = false;
		int32 Closed = INDEX_NONE;

		float GetHeuristicScale() const { return 1.f; }
		float GetHeuristicCost(int32 from, int32 to) const { return float(FMath::Abs(to - from)); }
		float GetTraversalCost(int32 from, int32 to) const
		{
			return Town.Streets
				.FindByPredicate([&](const FTown::FStreet& street) { return street.From == from && street.To == to; })
				->Length;
		}
		bool IsTraversalAllowed(int32, int32 to) const { return to != Closed; }
		bool WantsPartialSolution() const { return bWantsPartialSolution; }
	};
}

TEST(GraphSearch, FindsTheCheapestWayTheSameEachTime)
{
	const FTown town{{{'a', 'b', 1}, {'b', 'c', 9}, {'a', 'd', 4}, {'d', 'c', 2}, {'c', 'f', 3}, {'b', 'a', 1}, {'d', 'f', 5},
		{'g', 'a', 6}, {'f', 'e', 1}}};
	const struct
	{
		int32 From, To;
		FWalker Walker;
		EGraphAStarResult Result;
		const char* Path;
	} cases[] = {
		{'a', 'c', {town}, SearchSuccess, "dc"},
		// Both ways to f have a cost of 9.
		{'a', 'f', {town}, SearchSuccess, "df"},
		{'a', 'c', {town, false, 'd'}, SearchSuccess, "bc"},
		{'a', 'a', {town}, SearchSuccess, ""},
		{'a', 'g', {town}, GoalUnreachable, ""},
		{'a', 'g', {town, true}, GoalUnreachable, "df"},
		{'a', INDEX_NONE, {town}, SearchFail, ""},
		{INDEX_NONE, 'a', {town}, SearchFail, ""},
	};
	FGraphAStar<FTown> search(town);
	for (const auto& each : cases)
	{
		TArray<int32> path = {7};
		EXPECT_EQ(search.FindPath(each.From, each.To, each.Walker, path), each.Result);
		std::string text;
		for (const int32 crossing : path)
		{
			text += char(crossing);
		}
		EXPECT_EQ(text, each.Path) << each.From << " " << each.To;
	}
}

TEST(GraphSearch, StopsInInfiniteGraphs)
{
	/** An endless graph in which each number leads to the next. */
	struct FLine
	{
		using FNodeRef = int32;
		bool IsValidRef(int32 node) const { return node >= 0; }
		int32 GetNeighbourCount(int32) const { return 1; }
		int32 GetNeighbour(int32 node, int32) const { return node + 1; }
	};
	struct FRunner
	{
		float GetHeuristicScale() const { return 1.f; }
		float GetHeuristicCost(int32 from, int32 to) const { return float(to - from); }
		float GetTraversalCost(int32, int32) const { return 1.f; }
		bool IsTraversalAllowed(int32, int32) const { return true; }
		bool WantsPartialSolution() const { return false; }
	};
	TArray<int32> path;
	EXPECT_EQ(FGraphAStar<FLine>(FLine()).FindPath(0, 9999, FRunner(), path), SearchSuccess);
	EXPECT_EQ(path.Num(), 9999);
	EXPECT_EQ(FGraphAStar<FLine>(FLine()).FindPath(0, 10000, FRunner(), path), InfiniteLoop);
}
