#pragma once

#include "CoreMinimal.h"
#include "UObject/ObjectPtr.h"
#include "UObject/StructTraits.h"
#include "QPActorRepresentationReplicator.generated.h"

class UQPActorRepresentation;
struct FNetDeltaSerializeInfo;

/** What has happened to a mark, in numbers that are given once. Whoever has the same numbers has the same mark. */
struct FQPRepresentationChanges
{
	uint32 Added = 0;
	uint32 Updated = 0;
	uint32 Moved = 0;
};

/**
 * The marks that all players see, and how they reach them: some in each update, so that other things come through while somebody joins a
 * large world. Whatever had to wait is the first in the next one.
 *
 * AQPActorRepresentationManager has one, and tells clients to ask it after each change. A mark keeps its place in the list, which is the
 * same on all machines.
 */
USTRUCT()
struct VARNHOLT_API FQPActorRepresentationReplicator
{
	GENERATED_BODY()
public:
	// Server.

	void Add(UQPActorRepresentation& representation);
	/** False if it is not there. */
	bool Remove(UQPActorRepresentation& representation);
	void MarkUpdated(UQPActorRepresentation& representation);
	/** Only its place and direction have changed. */
	void MarkMoved(UQPActorRepresentation& representation);

	bool NetDeltaSerialize(FNetDeltaSerializeInfo& info);

	/** Null where one has gone. */
	UPROPERTY()
	TArray<TObjectPtr<UQPActorRepresentation>> Representations;

private:
	bool NetDeltaSerialize_Write(FNetDeltaSerializeInfo& info);
	void NetDeltaSerialize_Read(FNetDeltaSerializeInfo& info);

	uint32 LastChange = 0;
};

template <>
struct TStructOpsTypeTraits<FQPActorRepresentationReplicator> : TStructOpsTypeTraitsBase2<FQPActorRepresentationReplicator>
{
	enum
	{
		WithNetDeltaSerializer = true
	};
};
