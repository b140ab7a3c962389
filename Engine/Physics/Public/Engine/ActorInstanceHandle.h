#pragma once

#include "UObject/ObjectMacros.h"
#include "UObject/WeakObjectPtr.h"
#include "ActorInstanceHandle.generated.h"

class AActor;

/**
 * Who was hit.
 *
 * Where one actor manages the bodies of many, whoever finds out the one that is meant puts it here and passes the hit on.
 */
USTRUCT()
struct ENGINE_API FActorInstanceHandle
{
	GENERATED_BODY()

	FActorInstanceHandle() = default;
	FActorInstanceHandle(AActor* actor);

	/** Null once the actor is gone. Any thread may ask. */
	AActor* FetchActor() const;
	bool IsValid() const { return Actor.IsValid(); }
	FName GetFName() const;
	bool operator==(const FActorInstanceHandle& other) const { return Actor == other.Actor; }
	bool operator==(const AActor* other) const;

private:
	UPROPERTY()
	TWeakObjectPtr<AActor> Actor;
};
