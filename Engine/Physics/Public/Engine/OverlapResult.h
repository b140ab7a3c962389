#pragma once

#include "Engine/ActorInstanceHandle.h"

class UPrimitiveComponent;

/** One body found at a place: an actor with several comes several times. */
struct ENGINE_API FOverlapResult
{
	FActorInstanceHandle OverlapObjectHandle;
	TWeakObjectPtr<UPrimitiveComponent> Component;
	/** Which of the component's instances. */
	int32 ItemIndex = INDEX_NONE;
	bool bBlockingHit = false;

	AActor* GetActor() const { return OverlapObjectHandle.FetchActor(); }
	UPrimitiveComponent* GetComponent() const { return Component.Get(); }
};
