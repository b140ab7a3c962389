#pragma once

#include "CoreMinimal.h"
#include "UObject/ObjectPtr.h"
#include "UObject/StructTraits.h"
#include "QPActorRepresentationReplicator.generated.h"

class UQPActorRepresentation;
struct FNetDeltaSerializeInfo;

/**
 * Numbers of the latest changes of a representation. Each change gets a number that was never used before, so a client with the same
 * numbers has the same data.
 */
struct FQPRepresentationChanges
{
	uint32 Added = 0;
	uint32 Updated = 0;
	uint32 Moved = 0;
};

/**
 * Replicates the representations that all players see on the map and the compass.
 *
 * An update contains a limited number of changes, so that other data is not delayed. The remaining changes come first in the next update.
 *
 * AQPActorRepresentationManager replicates a member of this type, and marks it as dirty after each change. A representation keeps its array
 * index, which is the same on the server and all clients.
 */
USTRUCT()
struct VARNHOLT_API FQPActorRepresentationReplicator
{
	GENERATED_BODY()
public:
	// Server only

	void Add(UQPActorRepresentation& representation);
	/** Returns false if the representation is not in the list. */
	bool Remove(UQPActorRepresentation& representation);
	void MarkUpdated(UQPActorRepresentation& representation);
	/** Has to be called instead of MarkUpdated() if only the location or the rotation has changed. */
	void MarkMoved(UQPActorRepresentation& representation);

	bool NetDeltaSerialize(FNetDeltaSerializeInfo& info);

	/** Representations by index. Null where a representation was removed. */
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
