#pragma once

#include "CoreMinimal.h"
#include "UObject/ObjectMacros.h"
#include "AnimInstanceProxy.generated.h"

class UAnimInstance;

/**
 * Data that an animation graph reads. Filled on the game thread, then updated, possibly on a worker thread.
 *
 * Usually a member of the animation instance. Only the instance creates and destroys it.
 */
USTRUCT()
struct ENGINE_API FAnimInstanceProxy
{
	GENERATED_BODY()

	FAnimInstanceProxy() = default;
	explicit FAnimInstanceProxy(UAnimInstance* instance) {}
	virtual ~FAnimInstanceProxy() = default;

	virtual void Initialize(UAnimInstance* instance) {}
	/** Called on the game thread. */
	virtual void PreUpdate(UAnimInstance* instance, float deltaSeconds) {}
	/** Called on any thread. Must only use members of this object. */
	virtual void Update(float deltaSeconds) {}

	/** Returns the remaining seconds of a state machine's current state. Always 0, because graphs are not played. */
	float GetRelevantAnimTimeRemaining(FName stateMachine) const { return 0.f; }
};
