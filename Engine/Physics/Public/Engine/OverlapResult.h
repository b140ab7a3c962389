#pragma once

#include "Engine/ActorInstanceHandle.h"
#include "OverlapResult.generated.h"

class UPrimitiveComponent;

/** One body found at a place: an actor with several comes several times. */
USTRUCT()
struct ENGINE_API FOverlapResult
{
	GENERATED_BODY()

	UPROPERTY()
	FActorInstanceHandle OverlapObjectHandle;
	UPROPERTY()
	TWeakObjectPtr<UPrimitiveComponent> Component;
	/** Which of the component's instances. */
	UPROPERTY()
	int32 ItemIndex = INDEX_NONE;
	UPROPERTY()
	bool bBlockingHit = false;

	AActor* GetActor() const { return OverlapObjectHandle.FetchActor(); }
	UPrimitiveComponent* GetComponent() const;
};
