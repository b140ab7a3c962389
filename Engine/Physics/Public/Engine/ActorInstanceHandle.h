#pragma once

#include "UObject/ObjectMacros.h"
#include "UObject/WeakObjectPtr.h"
#include "ActorInstanceHandle.generated.h"

class AActor;

/**
 * The actor that was hit.
 *
 * If one actor manages the bodies of many others, code that finds the real actor stores it here and passes the hit on.
 */
USTRUCT()
struct ENGINE_API FActorInstanceHandle
{
	GENERATED_BODY()

	FActorInstanceHandle() = default;
	FActorInstanceHandle(AActor* actor);

	/** Returns null if the actor was destroyed. Any thread. */
	AActor* FetchActor() const;
	bool IsValid() const { return Actor.IsValid(); }
	FName GetFName() const;
	bool operator==(const FActorInstanceHandle& other) const { return Actor == other.Actor; }
	bool operator==(const AActor* other) const;

private:
	UPROPERTY()
	TWeakObjectPtr<AActor> Actor;
};
