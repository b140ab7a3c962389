#pragma once

#include "InputActionValue.h"
#include "UObject/Object.h"
#include "UObject/ObjectPtr.h"
#include "InputTriggers.generated.h"

class UInputAction;

/** Events of an action. If several occur in the same frame, listeners receive them in this order. */
UENUM(BlueprintType)
enum class ETriggerEvent : uint8
{
	None = 0,
	Triggered = 1,
	Started = 2,
	Ongoing = 4,
	/** The key was released before the action was triggered. The value is always 0. */
	Canceled = 8,
	/** The key was released after the action was triggered. The value is always 0. */
	Completed = 16
};
ENUM_CLASS_FLAGS(ETriggerEvent)

/** State of a trigger. If an action has several triggers, the state with the highest value counts. */
enum class ETriggerState : uint8
{
	None,
	/** The key is held, but the trigger condition is not met yet. */
	Ongoing,
	/** The action was already triggered, and the key is still held. No further event is raised. */
	Held,
	Triggered
};

/** Decides when a key triggers its action. Each mapping has its own trigger objects, because triggers store state. */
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

/** Triggers the action once for each key press. */
UCLASS()
class ENGINE_API UInputTriggerPressed : public UInputTrigger
{
	GENERATED_BODY()

public:
	ETriggerState UpdateState(const FInputActionValue& value, float deltaTime) override;

private:
	bool bWasActuated = false;
};

/** Triggers the action once when the key has been held long enough, even before the key is released. */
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

/** Triggers the action each time the value changes, including the change back to 0. */
UCLASS()
class ENGINE_API UInputTriggerChange : public UInputTrigger
{
	GENERATED_BODY()

public:
	ETriggerState UpdateState(const FInputActionValue& value, float deltaTime) override;

private:
	FVector LastValue = FVector::ZeroVector;
};

/** Allows the mapping to trigger only while another action is held. Used for key combinations. Can be combined with other triggers. */
UCLASS()
class ENGINE_API UInputTriggerChordAction : public UInputTrigger
{
	GENERATED_BODY()

public:
	UPROPERTY(EditAnywhere)
	TObjectPtr<const UInputAction> ChordAction;
};
