#pragma once

#include "Framework/QPSubsystem.h"
#include "Templates/SubclassOf.h"
#include "QPResourceSinkSubsystem.generated.h"

class UQPItemDescriptor;

DECLARE_MULTICAST_DELEGATE_OneParam(FOnItemFailedToSink, TSubclassOf<UQPItemDescriptor>);

/** Counts the points of all items that players gave away. */
UCLASS()
class VARNHOLT_API AQPResourceSinkSubsystem : public AQPSubsystem
{
	GENERATED_BODY()
public:
	static AQPResourceSinkSubsystem* Get(const UWorld* world);
	UFUNCTION(BlueprintPure)
	static AQPResourceSinkSubsystem* Get(const UObject* worldContext);

	/** Server: the first time for each item. */
	FOnItemFailedToSink mOnItemFailedToSink;
};
