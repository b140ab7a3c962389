#pragma once

#include "Containers/Set.h"
#include "UObject/WeakObjectPtr.h"

class UQPRailroadTrackConnectionComponent;

/** Set of track connections that have changed. Optimized for checking long paths in which no connection has changed. */
class FChangedTrackEnds
{
public:
	using FEnd = TWeakObjectPtr<UQPRailroadTrackConnectionComponent>;

	void Add(const FEnd& end)
	{
		Ends.Add(end);
		Marks[GetSlot(end) / 64] |= 1ull << GetSlot(end) % 64;
	}
	bool IsEmpty() const { return Ends.IsEmpty(); }
	bool Contains(const FEnd& end) const
	{
		return (Marks[GetSlot(end) / 64] >> GetSlot(end) % 64 & 1) != 0 && Ends.Contains(end);
	}
	void Reset() { *this = {}; }

private:
	static uint32 GetSlot(const FEnd& end) { return GetTypeHash(end) >> 22; }

	/** Bit filter for fast lookups: if the bit of a connection is 0, the connection is not in Ends. */
	uint64 Marks[16] = {};
	TSet<FEnd> Ends;
};
