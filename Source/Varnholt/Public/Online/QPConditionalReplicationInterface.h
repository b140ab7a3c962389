#pragma once

#include "Online/QPConditionalPropertyReplicator.h"
#include "UObject/Interface.h"
#include "QPConditionalReplicationInterface.generated.h"

class FProperty;
class UNetConnection;

/** Describes a member that is replicated only to some connections. */
struct VARNHOLT_API FQPCondReplicatedProperty
{
	/** Serializes the value itself. See FNetDeltaSerializeInfo. */
	using FDeltaSerializeFunction = bool (*)(const FProperty* property, void* value, FNetDeltaSerializeInfo& info);

	/** Finds the member by its name, and also the function to call when it arrives, if repNotify is set. */
	FQPCondReplicatedProperty(
		const UClass* type, FName property, FName repNotify = NAME_None, FDeltaSerializeFunction deltaSerialize = nullptr);

	const FProperty* Property;
	/** Called each time the member arrives. Receives the previous value, if it has a parameter. */
	UFunction* RepNotifyFunction;
	FDeltaSerializeFunction DeltaSerializeFunction;
};

UINTERFACE()
class VARNHOLT_API UQPConditionalReplicationInterface : public UInterface
{
	GENERATED_BODY()
};

/** Implemented by objects that replicate some members only to players who look at them. See FQPConditionalPropertyReplicator. */
class VARNHOLT_API IQPConditionalReplicationInterface
{
	GENERATED_BODY()
public:
	/**
	 * Appends the members to the array. Called once per class, on the default object, so that the order is the same on the server and all
	 * clients.
	 */
	virtual void GetConditionalReplicatedProps(TArray<FQPCondReplicatedProperty>& out_properties) const = 0;
	/** Returns true if the member is currently relevant for the connection. If property is null, returns true if any member can be. */
	virtual bool IsPropertyRelevantForConnection(UNetConnection* connection, const FProperty* property) const = 0;

	FQPConditionalPropertyReplicator& GetConditionalPropertyReplicator() const;
	/** Called when members could have become relevant, or are no longer relevant. */
	FSimpleMulticastDelegate& OnInvalidateRelevantPropertiesCache() const;
};
