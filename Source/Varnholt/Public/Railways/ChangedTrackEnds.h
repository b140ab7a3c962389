#pragma once

#include "Containers/Set.h"
#include "UObject/WeakObjectPtr.h"

class UQPRailroadTrackConnectionComponent;

/** Ends of tracks that do not lead where they led before. Paths are long, and most of them meet none of these. */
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

	/** Without one there, the end need not be looked up. */
	uint64 Marks[16] = {};
	TSet<FEnd> Ends;
};
