#pragma once

#include "Containers/Map.h"
#include "Templates/SubclassOf.h"

class UQPItemDescriptor;
class UWorld;

/**
 * Counts the items that are made and used in a world, so that hosts can check that none appears or vanishes by mistake. Server only.
 *
 * Counts the work of machines from the moment of `Open`, and crafting by hand. Ignores items that players dig up, pick or shoot.
 */
namespace ItemBooks
{
	/** Starts counting for the world. Stops counting for any other world. */
	void Open(UWorld* world);
	/** Removes the effect of production and consumption from the item counts, so that only lost or duplicated items remain visible. */
	void Settle(const UWorld* world, TMap<TSubclassOf<UQPItemDescriptor>, int32>& inout_sums);
}
