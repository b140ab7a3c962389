#pragma once

#include "Online/QPConditionalPropertyReplicator.h"
#include "UObject/Interface.h"
#include "QPConditionalReplicationInterface.generated.h"

class FProperty;
class UNetConnection;

/** One member that is sent on condition, as its class describes it. */
struct VARNHOLT_API FQPCondReplicatedProperty
{
	/** Moves the value itself: see FNetDeltaSerializeInfo. */
	using FDeltaSerializeFunction = bool (*)(const FProperty* property, void* value, FNetDeltaSerializeInfo& info);

	/** A member by its name, together with the function that its class has for its arrival, if any. */
	FQPCondReplicatedProperty(
		const UClass* type, FName property, FName repNotify = NAME_None, FDeltaSerializeFunction deltaSerialize = nullptr);

	const FProperty* Property;
	/** Called on each arrival, with the previous value if it takes one. */
	UFunction* RepNotifyFunction;
	FDeltaSerializeFunction DeltaSerializeFunction;
};

UINTERFACE()
class VARNHOLT_API UQPConditionalReplicationInterface : public UInterface
{
	GENERATED_BODY()
};

/** Whatever sends some of its members only to those who look at it. See FQPConditionalPropertyReplicator. */
class VARNHOLT_API IQPConditionalReplicationInterface
{
	GENERATED_BODY()
public:
	/** Appends the members. Asked once per class, of its default object: the order is the same on all machines. */
	virtual void GetConditionalReplicatedProps(TArray<FQPCondReplicatedProperty>& out_properties) const = 0;
	/** Whether the connection gets that member now. Without a member: whether it may get any. */
	virtual bool IsPropertyRelevantForConnection(UNetConnection* connection, const FProperty* property) const = 0;

	FQPConditionalPropertyReplicator& GetConditionalPropertyReplicator() const;
	/** Heard whenever something may have become relevant, or no longer is. */
	FSimpleMulticastDelegate& OnInvalidateRelevantPropertiesCache() const;
};
