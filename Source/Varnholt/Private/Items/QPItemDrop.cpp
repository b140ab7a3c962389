#include "Items/QPItemDrop.h"

namespace
{
	/** From 0 up to, but not, 1. Saved worlds count on these very numbers. */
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
