#pragma once

#include "Engine/DataAsset.h"
#include "InputTriggers.h"
#include "InputAction.generated.h"

/** An action of a player, such as jumping. It does not depend on the keys that trigger it. */
UCLASS(BlueprintType)
class ENGINE_API UInputAction : public UDataAsset
{
	GENERATED_BODY()

public:
	UPROPERTY(EditAnywhere)
	EInputActionValueType ValueType = EInputActionValueType::Boolean;
	/** True if mapping contexts with a lower priority cannot use the keys of this action. */
	UPROPERTY(EditAnywhere)
	bool bConsumeInput = true;
	UPROPERTY(EditAnywhere)
	bool bTriggerWhenPaused = false;
	UPROPERTY(EditAnywhere, Instanced)
	TArray<TObjectPtr<UInputTrigger>> Triggers;
};

/** Current state of an action, for its listeners. */
USTRUCT(BlueprintType)
struct FInputActionInstance
{
	GENERATED_BODY()

	FInputActionValue GetValue() const { return Value; }
	ETriggerEvent GetTriggerEvent() const { return TriggerEvent; }
	/** Returns the number of seconds since the action started. Also valid in listeners of the Completed event. */
	float GetElapsedTime() const { return ElapsedTime; }

private:
	friend class UEnhancedPlayerInput;

	UPROPERTY()
	TObjectPtr<const UInputAction> SourceAction;
	FInputActionValue Value;
	ETriggerEvent TriggerEvent = ETriggerEvent::None;
	ETriggerState State = ETriggerState::None;
	bool bHasTriggered = false;
	float ElapsedTime = 0.f;
	float TriggeredTime = 0.f;
};
