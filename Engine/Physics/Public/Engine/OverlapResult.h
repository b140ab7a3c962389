#pragma once

#include "Engine/ActorInstanceHandle.h"
#include "OverlapResult.generated.h"

class UPrimitiveComponent;

/** A body that overlaps the shape of a query. An actor with several bodies can be in the results several times. */
USTRUCT()
struct ENGINE_API FOverlapResult
{
	GENERATED_BODY()

	UPROPERTY()
	FActorInstanceHandle OverlapObjectHandle;
	UPROPERTY()
	TWeakObjectPtr<UPrimitiveComponent> Component;
	/** Index of the instance within the component. */
	UPROPERTY()
	int32 ItemIndex = INDEX_NONE;
	UPROPERTY()
	bool bBlockingHit = false;

	AActor* GetActor() const { return OverlapObjectHandle.FetchActor(); }
	UPrimitiveComponent* GetComponent() const;
};
