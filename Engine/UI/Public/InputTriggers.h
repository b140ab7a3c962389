#pragma once

#include "InputActionValue.h"
#include "UObject/Object.h"
#include "UObject/ObjectPtr.h"
#include "InputTriggers.generated.h"

class UInputAction;

/** What listeners of an action hear, in the order in which they hear it. */
UENUM(BlueprintType)
enum class ETriggerEvent : uint8
{
	None = 0,
	Triggered = 1,
	Started = 2,
	Ongoing = 4,
	/** Let go before it was full. Always with a zero value. */
	Canceled = 8,
	/** Let go after it had triggered. Always with a zero value. */
	Completed = 16
};
ENUM_CLASS_FLAGS(ETriggerEvent)

/** How far an input has come, from least to most. */
enum class ETriggerState : uint8
{
	None,
	/** On its way: a hold that is not full yet. */
	Ongoing,
	/** Has triggered and is still held: nothing new to tell. */
	Held,
	Triggered
};

/** Says when the value of a key counts. Each mapping has objects of its own, which remember. */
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

/** Once at each press. */
UCLASS()
class ENGINE_API UInputTriggerPressed : public UInputTrigger
{
	GENERATED_BODY()

public:
	ETriggerState UpdateState(const FInputActionValue& value, float deltaTime) override;

private:
	bool bWasActuated = false;
};

/** Once the key was held long enough. */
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

/** At each change of the value, that back to zero included. */
UCLASS()
class ENGINE_API UInputTriggerChange : public UInputTrigger
{
	GENERATED_BODY()

public:
	ETriggerState UpdateState(const FInputActionValue& value, float deltaTime) override;

private:
	FVector LastValue = FVector::ZeroVector;
};

/** Only while another action is held: what makes a key combination. Stands beside other triggers, or alone. */
UCLASS()
class ENGINE_API UInputTriggerChordAction : public UInputTrigger
{
	GENERATED_BODY()

public:
	UPROPERTY(EditAnywhere)
	TObjectPtr<const UInputAction> ChordAction;
};
