#include "Containers/HashIndex.h"

#include "Containers/Array.h"

constinit FHashIndex::FSlot FHashIndex::NoSlot{0, INDEX_NONE};

namespace
{
	constexpr uint32 MostSlots = 1u << 31;

	/**
	 * Returns the maximum number of elements for a number of slots. A quarter of the slots always remains free, so that searches are short.
	 */
	int32 GetMaxFor(uint32 numSlots)
	{
		return int32(numSlots / 4 * 3);
	}

	uint32 GetNumSlotsFor(int32 num)
	{
		if (num < 0 || num > GetMaxFor(MostSlots))
		{
			UE::Containers::ReportBadNum(num);
		}
		uint32 numSlots = 4;
		while (GetMaxFor(numSlots) < num)
		{
			numSlots *= 2;
		}
		return numSlots;
	}

	SIZE_T GetSlotOffset(int32 max, SIZE_T elementSize)
	{
		return (SIZE_T(max) * elementSize + alignof(FHashIndex::FSlot) - 1) & ~(alignof(FHashIndex::FSlot) - 1);
	}

	SIZE_T GetHoleBytes(int32 max)
	{
		return SIZE_T(max + 31) / 32 * sizeof(uint32);
	}
}

void* FHashIndex::Allocate(int32 num, SIZE_T elementSize, SIZE_T alignment)
{
	const uint32 numSlots = GetNumSlotsFor(num);
	End = 0;
	NumHoles = 0;
	Max = GetMaxFor(numSlots);
	Shift = uint8(__builtin_clz(numSlots) + 1);
	void* const block =
		FMemory::Malloc(GetBlockSize(elementSize), uint32(alignment > alignof(FSlot) ? alignment : alignof(FSlot)));
	Slots = reinterpret_cast<FSlot*>(static_cast<uint8*>(block) + GetSlotOffset(Max, elementSize));
	FMemory::Memset(Slots, 0xff, SIZE_T(numSlots) * sizeof(FSlot));
	return block;
}

SIZE_T FHashIndex::GetBlockSize(SIZE_T elementSize) const
{
	return Max ? GetSlotOffset(Max, elementSize) + (SIZE_T(GetMask()) + 1) * sizeof(FSlot) + GetHoleBytes(Max) : 0;
}

bool FHashIndex::CanShrink() const
{
	return Max && GetNumSlotsFor(Num()) <= GetMask();
}

void FHashIndex::Reset()
{
	if (End)
	{
		End = 0;
		NumHoles = 0;
		FMemory::Memset(Slots, 0xff, (SIZE_T(GetMask()) + 1) * sizeof(FSlot));
	}
}

void FHashIndex::Vacate(int32 place, uint32 hash)
{
	const uint32 mask = GetMask();
	uint32 gap = GetHome(hash);
	while (Slots[gap].Place != place)
	{
		checkf(Slots[gap].Place != INDEX_NONE, TEXT("A key was changed while a set held it"));
		gap = (gap + 1) & mask;
	}
	// Searches end at an empty slot. So later elements that would no longer be found are moved into the gap.
	for (uint32 slot = (gap + 1) & mask; Slots[slot].Place != INDEX_NONE; slot = (slot + 1) & mask)
	{
		if (((slot - GetHome(Slots[slot].Hash)) & mask) >= ((slot - gap) & mask))
		{
			Slots[gap] = Slots[slot];
			gap = slot;
		}
	}
	Slots[gap].Place = INDEX_NONE;

	if (place == End - 1)
	{
		for (--End; IsHole(End - 1); --End)
		{
			--NumHoles;
		}
	}
	else
	{
		if (NumHoles == 0)
		{
			FMemory::Memzero(GetHoles(), GetHoleBytes(Max));
		}
		SetHole(place, true);
		++NumHoles;
	}
}

void FHashIndex::SetHole(int32 place, bool isHole)
{
	uint32& bits = GetHoles()[place / 32];
	const uint32 bit = 1u << (place % 32);
	bits = isHole ? bits | bit : bits & ~bit;
}

int32 FHashIndex::FindTaken(int32 place) const
{
	while (place < End && IsHole(place))
	{
		++place;
	}
	return place;
}

bool FHashIndex::FindRun(int32& begin, int32& end) const
{
	begin = SkipHoles(begin);
	end = NumHoles ? begin : End;
	while (end < End && !IsHole(end))
	{
		++end;
	}
	return begin < end;
}

void FHashIndex::TakeFrom(const FHashIndex& other)
{
	TArray<int32> newPlaces;
	if (other.NumHoles)
	{
		newPlaces.SetNumUninitialized(other.End);
		int32 newPlace = 0;
		for (int32 place = 0; place < other.End; ++place)
		{
			newPlaces[place] = newPlace;
			newPlace += !other.IsHole(place);
		}
	}

	// Starts after a free slot, because a group of used slots may wrap around the end of the table.
	const FSlot* start = other.Slots;
	while (start->Place != INDEX_NONE)
	{
		++start;
	}
	for (const FSlot* slot = other.GetNext(start); slot != start; slot = other.GetNext(slot))
	{
		if (slot->Place != INDEX_NONE)
		{
			Enter(slot->Hash, other.NumHoles ? newPlaces[slot->Place] : slot->Place);
		}
	}
	End = other.Num();
}
