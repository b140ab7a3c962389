#pragma once

#include "CoreMinimal.h"
#include "Templates/SharedPointer.h"
#include "UObject/StructTraits.h"
#include "QPConditionalPropertyReplicator.generated.h"

class FQPConditionalPropertyReplicatorState;
class FReferenceCollector;
struct FNetDeltaSerializeInfo;

/**
 * Sends chosen members of an object to those connections only for which the object calls them relevant, and only what changed.
 *
 * The object implements IQPConditionalReplicationInterface and holds exactly one of these, replicated on push and without
 * condition. The chosen members themselves are not marked as replicated.
 */
USTRUCT()
struct VARNHOLT_API FQPConditionalPropertyReplicator
{
	GENERATED_BODY()
public:
	/** After each change of a chosen member. Any thread. */
	void MarkPropertyDirty(FName property) const;
	/** Whenever the object may answer differently what is relevant for whom. */
	void InvalidateRelevantPropertiesCache() const;
	/** What InvalidateRelevantPropertiesCache tells. Those whose relevance follows that of the owner listen to it. */
	FSimpleMulticastDelegate& GetOrComputeOnInvalidateRelevantPropertiesCache(UObject* owner);

	bool NetDeltaSerialize(FNetDeltaSerializeInfo& info);
	void AddStructReferencedObjects(FReferenceCollector& collector) const;

private:
	FQPConditionalPropertyReplicatorState& GetState(UObject* owner);

	/** Made when the owner is first sent or listened to: until then there is nobody to keep anything for. Shared by copies. */
	TSharedPtr<FQPConditionalPropertyReplicatorState> mState;
};

template <>
struct TStructOpsTypeTraits<FQPConditionalPropertyReplicator> : TStructOpsTypeTraitsBase2<FQPConditionalPropertyReplicator>
{
	enum
	{
		WithNetDeltaSerializer = true,
		WithAddStructReferencedObjects = true
	};
};
