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

	/** Asks about some of them, until `mayGoOn` says no. Those who are done leave; the others' turn comes again after all the rest. */
	template <typename MayGoOn, typename IsDone>
	void TakeTurns(const FVector& viewLocation, int32 atMost, MayGoOn&& mayGoOn, IsDone&& isDone)
	{
		if (!IsSorted || FVector::DistSquared(viewLocation, SortedFor) > FMath::Square(SortAgainAfter))
		{
			Sort(viewLocation);
		}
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
	/** How far a player may go until others are the nearest. */
	static constexpr double SortAgainAfter = 20000;

	/** By rings around the player, which takes a millisecond where a whole order would take ten. */
	void Sort(const FVector& viewLocation)
	{
		constexpr int32 NumRings = 64;
		constexpr double RingWidth = 2000;
		int32 ends[NumRings] = {};
		for (FSleeper& sleeper : Waiting)
		{
			sleeper.Ring = FMath::Min(int32(FVector::Dist(sleeper.Location, viewLocation) / RingWidth), NumRings - 1);
			++ends[sleeper.Ring];
		}
		for (int32 ring = NumRings - 2; ring >= 0; --ring)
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

	/** The nearest last. Behind the unasked ones, those whose turn is over. */
	TArray<FSleeper> Waiting;
	int32 NumUnasked = 0;
	FVector SortedFor = FVector::ZeroVector;
	bool IsSorted = false;
};
