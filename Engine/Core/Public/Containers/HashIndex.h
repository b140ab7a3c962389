#pragma once

#include "CoreTypes.h"

/**
 * Part of TSet that does not depend on the element type: the hash table, and the list of used places in the memory block.
 *
 * A place is the index of an element in the memory block. Places are assigned in ascending order. When an element is removed, its place
 * remains unused (a hole) until the set moves to a new block. Only TSet uses this class. TSet owns the block. The slots of this index are
 * stored in the same block, after the elements.
 */
class ENGINE_API FHashIndex
{
public:
	/** Entry of the hash table, which uses linear probing. */
	struct FSlot
	{
		uint32 Hash;
		int32 Place;
	};

	/** Return the first and the next slot to search for this hash. The search ends at the first empty slot. */
	const FSlot* GetFirst(uint32 hash) const { return Slots + GetHome(hash); }
	const FSlot* GetNext(const FSlot* slot) const { return slot == Slots + GetMask() ? Slots : slot + 1; }

	int32 Num() const { return End - NumHoles; }
	/** Returns the index after the last used place. All places from this index on are free. */
	int32 GetEnd() const { return End; }
	int32 GetMax() const { return Max; }
	bool IsFull() const { return End == Max; }
	bool HasHoles() const { return NumHoles != 0; }
	bool IsTaken(int32 place) const { return place >= 0 && place < End && !IsHole(place); }
	/** Returns the first place at or after `place` that contains an element. If there is none, returns the end. */
	int32 SkipHoles(int32 place) const { return LIKELY(!NumHoles) ? place : FindTaken(place); }
	/** Sets `begin` and `end` to the first group of adjacent used places at or after `begin`. Returns false if there is none. */
	bool FindRun(int32& begin, int32& end) const;

	/** Adds a new element at the place `End`. Holes before it stay empty. */
	void Take(uint32 hash)
	{
		if (UNLIKELY(NumHoles))
		{
			SetHole(End, false);
		}
		Enter(hash, End++);
	}
	void Vacate(int32 place, uint32 hash);
	/** Removes all elements from the index and keeps its memory block. */
	void Reset();

	/** Switches to a new, empty block for at least `num` elements, and returns it. The caller frees the old block. */
	void* Allocate(int32 num, SIZE_T elementSize, SIZE_T alignment);
	/** Adds the hashes of `other`. The caller has to move the elements in the same order, without holes. */
	void TakeFrom(const FHashIndex& other);
	/** Returns the minimum capacity of the next block. Does not grow if at least half of the places are holes. */
	int32 GetMaxToGrowTo() const { return Num() > Max / 2 ? Max + 1 : Max; }
	/** Returns true if a new block for the same elements would be smaller. */
	bool CanShrink() const;
	SIZE_T GetBlockSize(SIZE_T elementSize) const;

private:
	uint32 GetMask() const { return uint32(0xffffffffull >> Shift); }
	/** Returns the slot at which the search for a hash begins. The multiplication spreads similar hashes. */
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

	/** One bit for each place: 1 if its element was removed. Valid only while NumHoles is not 0. */
	uint32* GetHoles() const { return reinterpret_cast<uint32*>(Slots + GetMask() + 1); }
	bool IsHole(int32 place) const { return NumHoles && (GetHoles()[place / 32] >> (place % 32) & 1); }
	void SetHole(int32 place, bool isHole);
	/**
	 * Returns the first used place at or after `place`. If there is none, returns the member `End`. Pure, so that loops can keep members in
	 * registers.
	 */
	[[gnu::pure]] int32 FindTaken(int32 place) const;

	/** Slot that is used by all sets without a memory block. It is always empty, so every search ends immediately. */
	static FSlot NoSlot;

	FSlot* Slots = &NoSlot;
	/** Number of used places, including holes. Also the index of the next free place. */
	int32 End = 0;
	int32 Max = 0;
	int32 NumHoles = 0;
	/** The search for an element begins at the slot `hash * constant >> Shift`. Shift is 32 minus log2 of the number of slots. */
	uint8 Shift = 32;
};
