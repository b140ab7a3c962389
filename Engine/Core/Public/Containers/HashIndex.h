#pragma once

#include "CoreTypes.h"

/**
 * The part of a set that does not know the elements: which places of their block are taken, and where to look for a hash.
 *
 * Places are given out in order. One that is vacated becomes a hole until the set moves to a new block. Only TSet uses this; it owns
 * the block, in which the slots of this index stand behind the elements.
 */
class ENGINE_API FHashIndex
{
public:
	/** Where the element with a hash is. Elements stand in the first free slot from their home on. */
	struct FSlot
	{
		uint32 Hash;
		int32 Place;
	};

	/** The slots to look at for a hash, up to the first without a place. */
	const FSlot* GetFirst(uint32 hash) const { return Slots + GetHome(hash); }
	const FSlot* GetNext(const FSlot* slot) const { return slot == Slots + GetMask() ? Slots : slot + 1; }

	int32 Num() const { return End - NumHoles; }
	/** The places from here on are free. */
	int32 GetEnd() const { return End; }
	int32 GetMax() const { return Max; }
	bool IsFull() const { return End == Max; }
	bool HasHoles() const { return NumHoles != 0; }
	bool IsTaken(int32 place) const { return place >= 0 && place < End && !IsHole(place); }
	/** The first taken place from this one on, or the end. */
	int32 SkipHoles(int32 place) const { return LIKELY(!NumHoles) ? place : FindTaken(place); }
	/** Goes on to the next row of taken places: for (int32 begin = 0, end; index.FindRun(begin, end); begin = end). */
	bool FindRun(int32& begin, int32& end) const;

	/** Takes the place at the end for an element. */
	void Take(uint32 hash)
	{
		if (UNLIKELY(NumHoles))
		{
			SetHole(End, false);
		}
		Enter(hash, End++);
	}
	void Vacate(int32 place, uint32 hash);
	/** Vacates all places and keeps the block. */
	void Reset();

	/** Begins anew with a block for at least so many elements, and returns it. Whoever has the old one frees it. */
	void* Allocate(int32 num, SIZE_T elementSize, SIZE_T alignment);
	/** For a new block to which the elements of another one were brought, in order and without its holes. */
	void TakeFrom(const FHashIndex& other);
	/** The room that a full block needs next: where at least half are holes, closing them is enough. */
	int32 GetMaxToGrowTo() const { return Num() > Max / 2 ? Max + 1 : Max; }
	/** Whether a new block for the same elements would be smaller. */
	bool CanShrink() const;
	SIZE_T GetBlockSize(SIZE_T elementSize) const;

private:
	uint32 GetMask() const { return uint32(0xffffffffull >> Shift); }
	/** Multiplying by the golden ratio spreads hashes that differ only in a few bits. */
	uint32 GetHome(uint32 hash) const { return uint32(uint64(hash * 0x9e3779b9u) >> Shift); }
	void Enter(uint32 hash, int32 place)
	{
		const FSlot* slot = GetFirst(hash);
		while (slot->Place != INDEX_NONE)
		{
			slot = GetNext(slot);
		}
		*const_cast<FSlot*>(slot) = {hash, place};
	}

	/** A bit for each place, behind the slots. They count only while there are holes. */
	uint32* GetHoles() const { return reinterpret_cast<uint32*>(Slots + GetMask() + 1); }
	bool IsHole(int32 place) const { return NumHoles && (GetHoles()[place / 32] >> (place % 32) & 1); }
	void SetHole(int32 place, bool isHole);
	/** Pure, so that compilers keep what they know of the set while they walk it. */
	[[gnu::pure]] int32 FindTaken(int32 place) const;

	/** For sets without a block: searches end here. */
	static FSlot NoSlot;

	FSlot* Slots = &NoSlot;
	/** Taken places and holes. The last one is never a hole. */
	int32 End = 0;
	int32 Max = 0;
	int32 NumHoles = 0;
	/** How far a spread hash is shifted to give its home: 32 less the bits of the number of slots. */
	uint8 Shift = 32;
};
