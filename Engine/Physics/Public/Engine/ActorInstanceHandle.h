#pragma once

#include "UObject/ObjectMacros.h"
#include "UObject/WeakObjectPtr.h"
#include "ActorInstanceHandle.generated.h"

class AActor;

/**
 * The actor that a query has hit.
 *
 * Some actors manage the bodies of many other actors. If such an actor was hit, code that finds the actual actor stores it here and passes
 * the hit on.
 */
USTRUCT()
struct ENGINE_API FActorInstanceHandle
{
	GENERATED_BODY()

	FActorInstanceHandle() = default;
	FActorInstanceHandle(AActor* actor);

	/** Returns null if the actor was destroyed. Can be called on any thread. */
	AActor* FetchActor() const;
	bool IsValid() const { return Actor.IsValid(); }
	FName GetFName() const;
	bool operator==(const FActorInstanceHandle& other) const { return Actor == other.Actor; }
	bool operator==(const AActor* other) const;

private:
	UPROPERTY()
	TWeakObjectPtr<AActor> Actor;
};
