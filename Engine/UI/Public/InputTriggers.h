#pragma once

#include "InputActionValue.h"
#include "UObject/Object.h"
#include "UObject/ObjectPtr.h"
#include "InputTriggers.generated.h"

class UInputAction;

/** Events of an action, in the order in which listeners receive them. */
UENUM(BlueprintType)
enum class ETriggerEvent : uint8
{
	None = 0,
	Triggered = 1,
	Started = 2,
	Ongoing = 4,
	/** Released before the action has triggered. The value is always 0. */
	Canceled = 8,
	/** Released after the action has triggered. The value is always 0. */
	Completed = 16
};
ENUM_CLASS_FLAGS(ETriggerEvent)

/** Progress of a trigger, in ascending order. */
enum class ETriggerState : uint8
{
	None,
	/** Started but not triggered yet, for example a hold that is not long enough. */
	Ongoing,
	/** Has triggered and is still held. Causes no new event. */
	Held,
	Triggered
};

/** Decides when a key triggers its action. Each mapping has its own trigger objects, because they store state. */
UCLASS(Abstract, Blueprintable, EditInlineNew, DefaultToInstanced)
class ENGINE_API UInputTrigger : public UObject
{
	GENERATED_BODY()

public:
	virtual ETriggerState UpdateState(const FInputActionValue& value, float deltaTime) { return ETriggerState::None; }

	UPROPERTY(EditAnywhere, Config)
	float ActuationThreshold = 0.5f;

protected:
	bool IsActuated(const FInputActionValue& value) const
	{
		return value.GetMagnitudeSq() >= ActuationThreshold * ActuationThreshold;
	}
};

/** Triggers once per press. */
UCLASS()
class ENGINE_API UInputTriggerPressed : public UInputTrigger
{
	GENERATED_BODY()

public:
	ETriggerState UpdateState(const FInputActionValue& value, float deltaTime) override;

private:
	bool bWasActuated = false;
};

/** Triggers once when the key was held long enough. */
UCLASS()
class ENGINE_API UInputTriggerHold : public UInputTrigger
{
	GENERATED_BODY()

public:
	ETriggerState UpdateState(const FInputActionValue& value, float deltaTime) override;

	UPROPERTY(EditAnywhere, Config)
	float HoldTimeThreshold = 1.f;

private:
	float HeldDuration = 0.f;
	bool bWasActuated = false;
};

/** Triggers on each change of the value, including the change back to 0. */
UCLASS()
class ENGINE_API UInputTriggerChange : public UInputTrigger
{
	GENERATED_BODY()

public:
	ETriggerState UpdateState(const FInputActionValue& value, float deltaTime) override;

private:
	FVector LastValue = FVector::ZeroVector;
};

/** Triggers only while another action is held. Used for key combinations, alone or together with other triggers. */
UCLASS()
class ENGINE_API UInputTriggerChordAction : public UInputTrigger
{
	GENERATED_BODY()

public:
	UPROPERTY(EditAnywhere)
	TObjectPtr<const UInputAction> ChordAction;
};
