#pragma once

#include "Containers/Array.h"
#include "Math/MathUtility.h"
#include "ServedActor.h"

/**
 * Sleeping actors of which one client has not heard. There may be a whole factory of them, so only some are asked about in each net
 * pass: the nearest first, since the player stands on them.
 */
class FSleepingActors
{
public:
	/** It comes next. */
	void Add(const FServedActor& actor)
	{
		Waiting.Add({actor.Guid, 0, actor.Location});
		Waiting.Swap(NumUnasked++, Waiting.Num() - 1);
	}

	/** False when the player has gone so far that others are the nearest. */
	bool AreSortedFor(const FVector& viewLocation) const
	{
		constexpr double near = 20000;
		return IsSorted && FVector::DistSquared(viewLocation, SortedFor) < FMath::Square(near);
	}
	/** By rings around the player, which takes a fraction of the time for a whole order. */
	void Sort(const FVector& viewLocation)
	{
		constexpr int32 numRings = 64;
		constexpr double ringWidth = 2000;
		int32 ends[numRings] = {};
		for (FSleeper& sleeper : Waiting)
		{
			sleeper.Ring = int32(FMath::Min(FVector::Dist(sleeper.Location, viewLocation) / ringWidth, double(numRings - 1)));
			++ends[sleeper.Ring];
		}
		for (int32 ring = numRings - 2; ring >= 0; --ring)
		{
			ends[ring] += ends[ring + 1];
		}
		TArray<FSleeper> sorted;
		sorted.SetNum(Waiting.Num());
		for (const FSleeper& sleeper : Waiting)
		{
			sorted[--ends[sleeper.Ring]] = sleeper;
		}
		Waiting = MoveTemp(sorted);
		NumUnasked = Waiting.Num();
		SortedFor = viewLocation;
		IsSorted = true;
	}

	/** Asks about some of them, until `mayGoOn` says no. Those who are done leave; the others' turn comes again after all the rest. */
	template <typename MayGoOn, typename IsDone>
	void TakeTurns(int32 atMost, MayGoOn&& mayGoOn, IsDone&& isDone)
	{
		for (int32 count = FMath::Min(Waiting.Num(), atMost); count > 0 && mayGoOn(); --count)
		{
			NumUnasked = NumUnasked > 0 ? NumUnasked : Waiting.Num();
			if (isDone(Waiting[--NumUnasked].Guid))
			{
				Waiting.RemoveAtSwap(NumUnasked, 1, false);
			}
		}
	}

private:
	struct FSleeper
	{
		FNetworkGUID Guid;
		int32 Ring;
		FVector Location;
	};

	/** The nearest last. Behind the unasked ones, those whose turn is over. */
	TArray<FSleeper> Waiting;
	int32 NumUnasked = 0;
	FVector SortedFor = FVector::ZeroVector;
	bool IsSorted = false;
};
