#pragma once

#include "Online/QPConditionalPropertyReplicator.h"
#include "UObject/Interface.h"
#include "QPConditionalReplicationInterface.generated.h"

class FProperty;
class UNetConnection;

/** Describes a member that is replicated only to some connections. */
struct VARNHOLT_API FQPCondReplicatedProperty
{
	/** Serializes the value, instead of the default serialization of the property. See FNetDeltaSerializeInfo. */
	using FDeltaSerializeFunction = bool (*)(const FProperty* property, void* value, FNetDeltaSerializeInfo& info);

	/** Finds the property with this name. `repNotify` is the function that clients call when they receive a value. */
	FQPCondReplicatedProperty(
		const UClass* type, FName property, FName repNotify = NAME_None, FDeltaSerializeFunction deltaSerialize = nullptr);

	const FProperty* Property;
	/** Called on clients each time that they receive the member. If the function has a parameter, it is the previous value. */
	UFunction* RepNotifyFunction;
	FDeltaSerializeFunction DeltaSerializeFunction;
};

UINTERFACE()
class VARNHOLT_API UQPConditionalReplicationInterface : public UInterface
{
	GENERATED_BODY()
};

/** Implemented by objects that replicate some members only to certain players. See FQPConditionalPropertyReplicator. */
class VARNHOLT_API IQPConditionalReplicationInterface
{
	GENERATED_BODY()
public:
	/** Lists the members that are replicated only to certain players. Called on the default object. */
	virtual void GetConditionalReplicatedProps(TArray<FQPCondReplicatedProperty>& out_properties) const = 0;
	/** Returns true if the connection needs the member now. If `property` is null, ignores the conditions of single members. */
	virtual bool IsPropertyRelevantForConnection(UNetConnection* connection, const FProperty* property) const = 0;

	FQPConditionalPropertyReplicator& GetConditionalPropertyReplicator() const;
	/** Returns a delegate that is called when members could have become relevant, or are no longer relevant. */
	FSimpleMulticastDelegate& OnInvalidateRelevantPropertiesCache() const;
};
