#pragma once

#include "CoreMinimal.h"
#include "UObject/ObjectMacros.h"
#include "UObject/ObjectPtr.h"
#include "AnimTypes.generated.h"

class UAnimNotify;
class UAnimNotifyState;

/** Notify at a certain time of an animation. A notify state also has a duration. */
USTRUCT()
struct FAnimNotifyEvent
{
	GENERATED_BODY()

	float GetTriggerTime() const { return Time; }
	float GetDuration() const { return Duration; }
	float GetEndTriggerTime() const { return Time + Duration; }

	/** Position in the animation, in seconds. */
	UPROPERTY()
	float Time = 0.f;
	/** Duration of a notify state, in seconds. Not used for other notifies. */
	UPROPERTY()
	float Duration = 0.f;
	UPROPERTY()
	FName NotifyName;
	UPROPERTY(Instanced)
	TObjectPtr<UAnimNotify> Notify;
	UPROPERTY(Instanced)
	TObjectPtr<UAnimNotifyState> NotifyStateClass;
};

/** Passed to a notify when it fires. Refers to the notify's entry in the animation. */
struct FAnimNotifyEventReference
{
	FAnimNotifyEventReference() = default;
	explicit FAnimNotifyEventReference(const FAnimNotifyEvent* notify) : Notify(notify) {}

	/** Returns the notify's entry in the animation. Null if the notify was fired by code and not by an animation. */
	const FAnimNotifyEvent* GetNotify() const { return Notify; }

private:
	const FAnimNotifyEvent* Notify = nullptr;
};
