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
	explicit FAnimInstanceProxy(UAnimInstance* instance) : AnimInstance(instance) {}
	virtual ~FAnimInstanceProxy() = default;

	virtual void Initialize(UAnimInstance* instance) { AnimInstance = instance; }
	/** Game thread. */
	virtual void PreUpdate(UAnimInstance* instance, float deltaSeconds) {}
	/** Any thread: touches nothing but this. */
	virtual void Update(float deltaSeconds) {}

	/** Seconds that the state a machine is in still has to play. Nothing computes them: they are what was set, else 0. */
	float GetRelevantAnimTimeRemaining(FName stateMachine) const;
	void SetRelevantAnimTimeRemaining(FName stateMachine, float seconds) { RemainingTimes.Add(stateMachine, seconds); }

protected:
	UAnimInstance* GetAnimInstanceObject() const { return AnimInstance; }

private:
	UAnimInstance* AnimInstance = nullptr;
	TMap<FName, float> RemainingTimes;
};
