#pragma once

#include "Templates/SubclassOf.h"
#include "UObject/ObjectMacros.h"
#include "QPConveyorItemChanges.generated.h"

class UQPItemDescriptor;
struct FNetDeltaSerializeInfo;

/** An item came onto a line, or left it. */
USTRUCT()
struct VARNHOLT_API FConveyorItemChange
{
	GENERATED_BODY()

	/** Items come in behind all others, and go out at the end. */
	static constexpr int32 AtEnd = INDEX_NONE;

	/** What came; null for what left. */
	UPROPERTY()
	TSubclassOf<UQPItemDescriptor> ItemClass;
	/** How many were in front of it; or AtEnd. */
	int32 NumInFront = AtEnd;
	/** Where it came, and when, in the server's factory time. */
	float Offset = 0.f;
	float CameAt = 0.f;
	/** How many left there. */
	int32 NumLeft = 1;
};

/**
 * What clients hear of the items on a line: not where they are, only which come and go. Each client gets what it lacks. One that lacks
 * more than is remembered here, or has nothing yet, gets all items with their places. QPConveyorChainReplication.cpp has both forms.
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
	/** More has changed than is worth telling one by one. */
	void Forget() { Count += uint32(Latest.Num()) + 1; }
	const FConveyorItemChange& Get(uint32 number) const { return Latest[int32(number % uint32(Latest.Num()))]; }
	bool NetDeltaSerialize(FNetDeltaSerializeInfo& info);

	/** Since the line is as it is. The client counts with the server. */
	uint32 Count = 0;
	/** Each has its place by its number. Empty until the first client is told of the line. */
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
