#pragma once

#include "CoreMinimal.h"
#include "UObject/ObjectMacros.h"
#include "AnimInstanceProxy.generated.h"

class UAnimInstance;

/**
 * What an animation graph reads: filled on the game thread, then updated by itself, perhaps on a worker thread.
 *
 * Usually a member of the animation instance; nobody else makes or frees it.
 */
USTRUCT()
struct ENGINE_API FAnimInstanceProxy
{
	GENERATED_BODY()

	FAnimInstanceProxy() = default;
	explicit FAnimInstanceProxy(UAnimInstance* instance) {}
	virtual ~FAnimInstanceProxy() = default;

	virtual void Initialize(UAnimInstance* instance) {}
	/** Game thread. */
	virtual void PreUpdate(UAnimInstance* instance, float deltaSeconds) {}
	/** Any thread: touches nothing but this. */
	virtual void Update(float deltaSeconds) {}

	/** Seconds that the state a machine is in still has to play: none, for no graph plays here. */
	float GetRelevantAnimTimeRemaining(FName stateMachine) const { return 0.f; }
};
