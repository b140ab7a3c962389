#pragma once

#include "Containers/Array.h"
#include "Math/MathUtility.h"
#include "ServedActor.h"

/**
 * Dormant actors that one client does not have yet. The list may contain a whole factory, so each net pass checks only some of the actors.
 * The nearest actors come first, because the player may stand on them.
 */
class FSleepingActors
{
public:
	/** Adds an actor. TakeTurns handles it first, but skips it while the player is farther away than `reach`, in cm. 0: never skipped. */
	void Add(const FServedActor& actor, float reach = 0.f)
	{
		Waiting.Add({actor.Guid, 0, reach, actor.Location});
		Waiting.Swap(NumUnasked++, Waiting.Num() - 1);
		++NumUnsorted;
		ForgetBeyond();
	}

	/** Returns true if there are so few actors that sorting them takes no noticeable time. */
	bool AreFew() const { return Waiting.Num() < 2048; }
	/** Returns false if the actors have to be sorted again, because the player has moved far or many actors were added. */
	bool AreSortedFor(const FVector& viewLocation) const
	{
		constexpr double near = 20000;
		constexpr int32 many = 512;
		return IsSorted && NumUnsorted < many && FVector::DistSquared(viewLocation, SortedFor) < FMath::Square(near);
	}
	/** Sorts the actors roughly by distance, into rings around the player. This is much faster than an exact order. */
	void Sort(const FVector& viewLocation)
	{
		constexpr int32 numRings = 64;
		constexpr double ringWidth = 2000;
		int32 ends[numRings] = {};
		for (FSleeper& sleeper : Waiting)
		{
			// Clamp instead of Min, because a damaged location can be NaN, and the ring is an index.
			sleeper.Ring =
				int32(FMath::Clamp(FVector::Dist(sleeper.Location, viewLocation) / ringWidth, 0., double(numRings - 1)));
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

	/** Calls `isDone` for each actor while `mayGoOn` returns true. Removes the actor if `isDone` returns true. */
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

	/** Actors that the client does not have yet. TakeTurns checks them from back to front. The first NumUnasked are not checked yet. */
	TArray<FSleeper> Waiting;
	int32 NumUnasked = 0;
	FVector SortedFor = FVector::ZeroVector;
	bool IsSorted = false;
	/** Number of actors added since the last sort. */
	int32 NumUnsorted = 0;
	/** Number of actors that TakeTurns has skipped in a row, because the player is farther away than their reach. */
	int32 NumBeyond = 0;
	/** Location of the player when the counting of NumBeyond began. */
	FVector BeyondFrom = FVector::ZeroVector;
	/** Distance from BeyondFrom, in cm, that the player can move before a skipped actor can be in reach. */
	double LeastBeyond = 0.;
};
