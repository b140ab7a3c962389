#pragma once

#include "Containers/Array.h"

/** How a line between two machines is. */
struct FLineConditions
{
	/** Seconds from one machine to another. */
	float Delay = 0.f;
	/** Up to so many seconds more, so that datagrams overtake each other. */
	float Jitter = 0.f;
	/** The share of datagrams that never arrive. */
	float Loss = 0.f;

	bool IsPerfect() const { return Delay <= 0.f && Jitter <= 0.f && Loss <= 0.f; }
};

/** Decides what becomes of each datagram. Its dice are seeded, so that a run can be repeated exactly. */
class FLineDice
{
public:
	FLineDice(uint32 seed = 1) : Dice(seed * 2 + 1) {}

	/** When something arrives that is sent now; false when it never does. */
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
	/** At least 0 and below 1. */
	float Roll()
	{
		Dice = Dice * 1664525u + 1013904223u;
		return float(Dice >> 8) / float(1 << 24);
	}

	uint32 Dice;
};

/** Datagrams between two machines. They come out in the order of their arrival. */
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
	/** The next one, if it has arrived. */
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
