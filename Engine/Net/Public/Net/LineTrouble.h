#pragma once

#include "Containers/Array.h"

/** Quality of a simulated connection. */
struct FLineConditions
{
	/** Time from one side of the connection to the other, in seconds. */
	float Delay = 0.f;
	/** Maximum additional delay, in seconds. Each datagram gets a random part of it, so that datagrams overtake each other. */
	float Jitter = 0.f;
	/** Share of datagrams that never arrive, from 0 to 1. */
	float Loss = 0.f;

	bool IsPerfect() const { return Delay <= 0.f && Jitter <= 0.f && Loss <= 0.f; }
};

/** Decides which datagrams are delayed or lost. The random numbers are seeded, so that a run can be repeated exactly. */
class FLineDice
{
public:
	FLineDice(uint32 seed = 1) : Dice(seed * 2 + 1) {}

	/** Finds the arrival time of a datagram that is sent now. Returns false if the datagram gets lost. */
	bool Throw(const FLineConditions& conditions, double now, double& outArrival)
	{
		if (conditions.Loss > 0.f && Roll() < conditions.Loss)
		{
			return false;
		}
		outArrival = now + conditions.Delay + (conditions.Jitter > 0.f ? conditions.Jitter * Roll() : 0.f);
		return true;
	}

private:
	/** Returns a random number that is at least 0 and less than 1. */
	float Roll()
	{
		Dice = Dice * 1664525u + 1013904223u;
		return float(Dice >> 8) / float(1 << 24);
	}

	uint32 Dice;
};

/** Datagrams that are still on the way, sorted by arrival time. */
template <typename Datagram>
class TUnderWay
{
public:
	void Add(double arrival, Datagram&& datagram)
	{
		int32 place = Items.Num();
		while (place > 0 && Items[place - 1].Arrival > arrival)
		{
			--place;
		}
		Items.Insert({arrival, MoveTemp(datagram)}, place);
	}
	/** Removes the next datagram that has arrived. Returns false if there is none. */
	bool Take(double now, Datagram& outDatagram)
	{
		if (Items.IsEmpty() || Items[0].Arrival > now)
		{
			return false;
		}
		outDatagram = MoveTemp(Items[0].Sent);
		Items.RemoveAt(0, 1, false);
		return true;
	}
	bool IsEmpty() const { return Items.IsEmpty(); }

private:
	struct FItem
	{
		double Arrival;
		Datagram Sent;
	};
	TArray<FItem> Items;
};
