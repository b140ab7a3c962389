#pragma once

#include "UObject/WeakObjectPtr.h"

class AActor;

/**
 * Who was hit.
 *
 * Where one actor manages the bodies of many, whoever finds out the one that is meant puts it here and passes the hit on.
 */
struct ENGINE_API FActorInstanceHandle
{
	FActorInstanceHandle() = default;
	FActorInstanceHandle(AActor* actor);

	/** Null once the actor is gone. Any thread may ask. */
	AActor* FetchActor() const { return Actor.Get(); }
	bool IsValid() const { return Actor.IsValid(); }
	FName GetFName() const;
	bool operator==(const FActorInstanceHandle& other) const { return Actor == other.Actor; }
	bool operator==(const AActor* other) const { return FetchActor() == other; }

private:
	TWeakObjectPtr<AActor> Actor;
};
