#pragma once

#include "CoreMinimal.h"
#include "UObject/ObjectMacros.h"
#include "UObject/ObjectPtr.h"
#include "AnimTypes.generated.h"

class UAnimNotify;
class UAnimNotifyState;

/** A notify in an animation. It has a duration if it is a state. */
USTRUCT()
struct FAnimNotifyEvent
{
	GENERATED_BODY()

	float GetTriggerTime() const { return Time; }
	float GetDuration() const { return Duration; }
	float GetEndTriggerTime() const { return Time + Duration; }

	/** In seconds. */
	UPROPERTY()
	float Time = 0.f;
	/** In seconds. For notify states only. */
	UPROPERTY()
	float Duration = 0.f;
	UPROPERTY()
	FName NotifyName;
	UPROPERTY(Instanced)
	TObjectPtr<UAnimNotify> Notify;
	UPROPERTY(Instanced)
	TObjectPtr<UAnimNotifyState> NotifyStateClass;
};

/** The notify that was reached. */
struct FAnimNotifyEventReference
{
	FAnimNotifyEventReference() = default;
	explicit FAnimNotifyEventReference(const FAnimNotifyEvent* notify) : Notify(notify) {}

	/** Null if code has fired the notify. */
	const FAnimNotifyEvent* GetNotify() const { return Notify; }

private:
	const FAnimNotifyEvent* Notify = nullptr;
};
