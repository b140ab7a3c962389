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
	/** It comes next. Nobody has to ask about one that is farther from the player than its reach; 0 = none. */
	void Add(const FServedActor& actor, float reach = 0.f)
	{
		Waiting.Add({actor.Guid, 0, reach, actor.Location});
		Waiting.Swap(NumUnasked++, Waiting.Num() - 1);
		++NumUnsorted;
		ForgetBeyond();
	}

	/** So few that sorting them costs nothing to speak of. */
	bool AreFew() const { return Waiting.Num() < 2048; }
	/** False when the player has gone so far that others are the nearest, or when many have come. */
	bool AreSortedFor(const FVector& viewLocation) const
	{
		constexpr double near = 20000;
		constexpr int32 many = 512;
		return IsSorted && NumUnsorted < many && FVector::DistSquared(viewLocation, SortedFor) < FMath::Square(near);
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
		NumUnsorted = 0;
		ForgetBeyond();
	}

	/** Asks about some of them, until `mayGoOn` says no. Those who are done leave; the others' turn comes again after all the rest. */
	template <typename MayGoOn, typename IsDone>
	void TakeTurns(const FVector& viewLocation, int32 atMost, MayGoOn&& mayGoOn, IsDone&& isDone)
	{
		constexpr int32 mostPassedOver = 4096;
		const bool areAllBeyond = NumBeyond >= Waiting.Num();
		if (areAllBeyond && FVector::Dist(viewLocation, BeyondFrom) < LeastBeyond)
		{
			return;
		}
		if (areAllBeyond || NumBeyond == 0)
		{
			ForgetBeyond();
			BeyondFrom = viewLocation;
		}
		const double way = FVector::Dist(viewLocation, BeyondFrom);
		for (int32 left = FMath::Min(Waiting.Num(), mostPassedOver); left > 0 && atMost > 0 && mayGoOn(); --left)
		{
			NumUnasked = NumUnasked > 0 ? NumUnasked : Waiting.Num();
			const FSleeper& sleeper = Waiting[--NumUnasked];
			const double beyond =
				sleeper.Reach > 0.f ? FVector::Dist(sleeper.Location, viewLocation) - double(sleeper.Reach) : 0.;
			if (beyond > 0.)
			{
				LeastBeyond = FMath::Min(LeastBeyond, beyond - way);
				++NumBeyond;
				continue;
			}
			ForgetBeyond();
			--atMost;
			if (isDone(sleeper.Guid))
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
		float Reach;
		FVector Location;
	};

	void ForgetBeyond()
	{
		NumBeyond = 0;
		LeastBeyond = TNumericLimits<double>::Max();
	}

	/** The nearest last. Behind the unasked ones, those whose turn is over. */
	TArray<FSleeper> Waiting;
	int32 NumUnasked = 0;
	FVector SortedFor = FVector::ZeroVector;
	bool IsSorted = false;
	/** Since the last time. */
	int32 NumUnsorted = 0;
	/** So many in a row were out of reach, seen from there. Once it is all, nobody is asked before the player has gone that far. */
	int32 NumBeyond = 0;
	FVector BeyondFrom = FVector::ZeroVector;
	double LeastBeyond = 0.;
};
