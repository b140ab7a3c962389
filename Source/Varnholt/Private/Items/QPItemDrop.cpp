#include "Items/QPItemDrop.h"

namespace
{
	/** Returns a number from 0 to 1, excluding 1. The results must not change, because saved worlds depend on them. */
	float GetFraction(uint32 seed)
	{
		const uint32 next = seed * 196314165u + 907633515u;
		return float(next >> 9) / 8388608.f;
	}
}

int32 FItemDrop::GetRandomItemAmount(uint32 seed) const
{
	const int32 range = NumItems.Max - NumItems.Min + 1;
	return range < 1 ? NumItems.Min : NumItems.Min + int32(GetFraction(seed) * float(range));
}

bool FItemDropWithChance::ShouldDrop(uint32 seed) const
{
	return GetFraction(seed) < DropChance;
}
