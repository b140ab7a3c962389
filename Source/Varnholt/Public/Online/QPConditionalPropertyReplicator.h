#pragma once

#include "CoreMinimal.h"
#include "Templates/SharedPointer.h"
#include "UObject/StructTraits.h"
#include "QPConditionalPropertyReplicator.generated.h"

class FQPConditionalPropertyReplicatorState;
class FReferenceCollector;
struct FNetDeltaSerializeInfo;

/**
 * Replicates the members that an object has chosen in GetConditionalReplicatedProps(), but only if they have changed, and only to
 * connections for which they are relevant.
 *
 * The object has to implement IQPConditionalReplicationInterface, and have exactly one member of this type. That member is replicated with
 * the push model and without a condition. The chosen members themselves are not marked as replicated.
 */
USTRUCT()
struct VARNHOLT_API FQPConditionalPropertyReplicator
{
	GENERATED_BODY()
public:
	/** Has to be called after each change of a chosen member. Any thread. */
	void MarkPropertyDirty(FName property) const;
	/** Has to be called whenever the result of IsPropertyRelevantForConnection could change. */
	void InvalidateRelevantPropertiesCache() const;
	/** Called by InvalidateRelevantPropertiesCache. Objects whose relevance depends on the owner bind to it. */
	FSimpleMulticastDelegate& GetOrComputeOnInvalidateRelevantPropertiesCache(UObject* owner);

	bool NetDeltaSerialize(FNetDeltaSerializeInfo& info);
	void AddStructReferencedObjects(FReferenceCollector& collector) const;

private:
	FQPConditionalPropertyReplicatorState& GetState(UObject* owner);

	/**
	 * Created when the owner is first replicated, or something first binds to the delegate. Before, there is nothing to store. Shared by
	 * copies.
	 */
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
