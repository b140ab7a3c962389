#pragma once

#include "CoreMinimal.h"
#include "Templates/SharedPointer.h"
#include "UObject/StructTraits.h"
#include "QPConditionalPropertyReplicator.generated.h"

class FQPConditionalPropertyReplicatorState;
class FReferenceCollector;
struct FNetDeltaSerializeInfo;

/**
 * Replicates the members that its owner returns in GetConditionalReplicatedProps(), but only if they have changed, and only to connections
 * for which they are relevant.
 *
 * The owner has to implement IQPConditionalReplicationInterface, and have exactly one member of this type. That member is replicated with
 * the push model and without a condition. The members that it replicates must not be marked as replicated themselves.
 */
USTRUCT()
struct VARNHOLT_API FQPConditionalPropertyReplicator
{
	GENERATED_BODY()
public:
	/** Has to be called after each change of a conditionally replicated member. Can be called on any thread. */
	void MarkPropertyDirty(FName property) const;
	/** Has to be called whenever the result of IsPropertyRelevantForConnection could change. */
	void InvalidateRelevantPropertiesCache() const;
	/**
	 * Returns the delegate that InvalidateRelevantPropertiesCache() broadcasts. `owner` has to be the object that contains this replicator.
	 */
	FSimpleMulticastDelegate& GetOrComputeOnInvalidateRelevantPropertiesCache(UObject* owner);

	bool NetDeltaSerialize(FNetDeltaSerializeInfo& info);
	void AddStructReferencedObjects(FReferenceCollector& collector) const;

private:
	FQPConditionalPropertyReplicatorState& GetState(UObject* owner);

	/**
	 * Created when the owner is replicated for the first time, or by GetOrComputeOnInvalidateRelevantPropertiesCache. Copies of this struct
	 * use the same state.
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
