#pragma once

#include "Templates/SubclassOf.h"
#include "UObject/ObjectMacros.h"
#include "QPConveyorItemChanges.generated.h"

class UQPItemDescriptor;
struct FNetDeltaSerializeInfo;

/** A change on a conveyor line: one item was added, or one or more items were removed. */
USTRUCT()
struct VARNHOLT_API FConveyorItemChange
{
	GENERATED_BODY()

	/** Value of NumInFront for items added at the start of the line, or removed at its output. */
	static constexpr int32 AtEnd = INDEX_NONE;

	/** Class of the added item; null if items were removed. */
	UPROPERTY()
	TSubclassOf<UQPItemDescriptor> ItemClass;
	/** Number of items between the added or removed items and the output, or AtEnd. */
	int32 NumInFront = AtEnd;
	/** Position of the added item on the conveyor line, in cm. Grows towards the output. */
	float Offset = 0.f;
	/** Time when the item was added, in seconds of the server's factory simulation. */
	double CameAt = 0.;
	/** Number of removed items. Not used if an item was added. */
	int32 NumLeft = 1;
};

/**
 * Replicates the items on a conveyor line. QPConveyorChainReplication.cpp describes the format.
 *
 * Clients move the items themselves. They receive only changes, or all items if they are new or have missed too many changes.
 */
USTRUCT()
struct VARNHOLT_API FConveyorItemChanges
{
	GENERATED_BODY()

	void Add(const FConveyorItemChange& change)
	{
		Latest[int32(Count % uint32(Latest.Num()))] = change;
		++Count;
	}
	/** Makes every client receive all items again, because each one now misses more changes than the buffer holds. */
	void Forget() { Count += uint32(Latest.Num()) + 1; }
	const FConveyorItemChange& Get(uint32 number) const { return Latest[int32(number % uint32(Latest.Num()))]; }
	bool NetDeltaSerialize(FNetDeltaSerializeInfo& info);

	/** Number of changes so far. On a client, number of changes that it has received. */
	uint32 Count = 0;
	/** Ring buffer of the latest changes. A change's index is its number modulo the size. Empty until the line is first replicated. */
	UPROPERTY()
	TArray<FConveyorItemChange> Latest;
};

template <>
struct TStructOpsTypeTraits<FConveyorItemChanges> : TStructOpsTypeTraitsBase2<FConveyorItemChanges>
{
	enum
	{
		WithNetDeltaSerializer = true
	};
};
