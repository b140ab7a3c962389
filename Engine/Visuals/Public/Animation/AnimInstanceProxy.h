#pragma once

#include "CoreMinimal.h"
#include "UObject/ObjectMacros.h"
#include "AnimInstanceProxy.generated.h"

class UAnimInstance;

/**
 * Data that the animation graph of a mesh reads. PreUpdate copies values from the animation instance on the game thread. After that, Update
 * may run on a worker thread.
 *
 * The proxy is usually a member of a subclass of UAnimInstance. Only the animation instance creates and destroys it.
 */
USTRUCT()
struct ENGINE_API FAnimInstanceProxy
{
	GENERATED_BODY()

	FAnimInstanceProxy() = default;
	explicit FAnimInstanceProxy(UAnimInstance* instance) {}
	virtual ~FAnimInstanceProxy() = default;

	virtual void Initialize(UAnimInstance* instance) {}
	/** Copies values from the animation instance. Called on the game thread. */
	virtual void PreUpdate(UAnimInstance* instance, float deltaSeconds) {}
	/** Computes values for the graph. May be called on any thread, so it must only use members of this object. */
	virtual void Update(float deltaSeconds) {}

	/** Returns the seconds that remain in the current state of a state machine. Always 0, because state machines are not simulated. */
	float GetRelevantAnimTimeRemaining(FName stateMachine) const { return 0.f; }
};
