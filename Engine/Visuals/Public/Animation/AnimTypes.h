#pragma once

#include "CoreMinimal.h"
#include "UObject/ObjectMacros.h"
#include "UObject/ObjectPtr.h"
#include "AnimTypes.generated.h"

class UAnimNotify;
class UAnimNotifyState;

/** A notify at its place in an animation: a moment, or a stretch when there is a state. */
USTRUCT()
struct FAnimNotifyEvent
{
	GENERATED_BODY()

	float GetTriggerTime() const { return Time; }
	float GetDuration() const { return Duration; }
	float GetEndTriggerTime() const { return Time + Duration; }

	/** Seconds of the animation. */
	UPROPERTY()
	float Time = 0.f;
	/** Only for states. */
	UPROPERTY()
	float Duration = 0.f;
	UPROPERTY()
	FName NotifyName;
	UPROPERTY(Instanced)
	TObjectPtr<UAnimNotify> Notify;
	UPROPERTY(Instanced)
	TObjectPtr<UAnimNotifyState> NotifyStateClass;
};

/** Which notify was reached. */
struct FAnimNotifyEventReference
{
	FAnimNotifyEventReference() = default;
	explicit FAnimNotifyEventReference(const FAnimNotifyEvent* notify) : Notify(notify) {}

	/** Null when it is fired by hand. */
	const FAnimNotifyEvent* GetNotify() const { return Notify; }

private:
	const FAnimNotifyEvent* Notify = nullptr;
};
