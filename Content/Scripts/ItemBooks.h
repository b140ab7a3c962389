#pragma once

#include "Containers/Map.h"
#include "Templates/SubclassOf.h"

class UQPItemDescriptor;
class UWorld;

/**
 * Accounts of the items in a world, by which hosts see that none appears or vanishes by mistake. Server only.
 *
 * They count what machines make and burn from the moment in which they are opened, and what players make by hand. What players dig
 * up, pick and shoot is in no account.
 */
namespace ItemBooks
{
	/** Closes those of another world. */
	void Open(UWorld* world);
	/** Takes what was made out of the sums, and puts back what was used for it: they stay the same as long as the books balance. */
	void Settle(const UWorld* world, TMap<TSubclassOf<UQPItemDescriptor>, int32>& inout_sums);
}
