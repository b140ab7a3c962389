#pragma once

#include "Engine/DataAsset.h"
#include "InputTriggers.h"
#include "InputAction.generated.h"

/** Something a player can do, whichever keys stand for it. */
UCLASS(BlueprintType)
class ENGINE_API UInputAction : public UDataAsset
{
	GENERATED_BODY()

public:
	UPROPERTY(EditAnywhere)
	EInputActionValueType ValueType = EInputActionValueType::Boolean;
	/** Contexts of lower priority do not get the keys of this action. */
	UPROPERTY(EditAnywhere)
	bool bConsumeInput = true;
	UPROPERTY(EditAnywhere)
	bool bTriggerWhenPaused = false;
	UPROPERTY(EditAnywhere, Instanced)
	TArray<TObjectPtr<UInputTrigger>> Triggers;
};

/** An action as it stands at the moment, for those who listen to it. */
USTRUCT(BlueprintType)
struct FInputActionInstance
{
	GENERATED_BODY()

	FInputActionValue GetValue() const { return Value; }
	ETriggerEvent GetTriggerEvent() const { return TriggerEvent; }
	/** Seconds since it started; still there when it completes. */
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
