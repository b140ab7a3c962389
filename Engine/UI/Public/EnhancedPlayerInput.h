#pragma once

#include "GameFramework/PlayerInput.h"
#include "InputMappingContext.h"
#include "EnhancedPlayerInput.generated.h"

class UEnhancedInputComponent;

/** A mapping that applies now, with triggers that remember for it alone. */
USTRUCT()
struct FAppliedKeyMapping
{
	GENERATED_BODY()

	UPROPERTY()
	FEnhancedActionKeyMapping Mapping;
	/** All of them must be held. */
	UPROPERTY()
	TArray<TObjectPtr<const UInputAction>> Chords;
	/** The key was down when the mapping came, and does not count until it was up. */
	bool bIgnoreUntilRelease = false;
};

/** Player input that also turns keys into actions, by the mapping contexts that apply. */
UCLASS(Config = Input, Transient)
class ENGINE_API UEnhancedPlayerInput : public UPlayerInput
{
	GENERATED_BODY()

public:
	/** What applies now, after contexts, priorities and the player's own keys. */
	TArray<FEnhancedActionKeyMapping> GetEnhancedActionMappings() const;
	/** Null for an action that never had a value. */
	const FInputActionInstance* FindActionInstanceData(const UInputAction* action) const { return ActionInstances.Find(action); }
	FInputActionValue GetActionValue(const UInputAction* action) const;
	/** A value from elsewhere than a key, for the next frame. */
	void InjectInputForAction(const UInputAction* action, const FInputActionValue& value);

	/** Highest priority first. Mappings that stay keep what their triggers remember. */
	void SetAppliedMappings(TArray<FAppliedKeyMapping> mappings, bool ignorePressedKeys);

protected:
	bool IsKeyHandledByAction(const FKey& key) const override;
	void EvaluateInputDelegates(const TArray<UInputComponent*>& stack, const float deltaTime, const bool gamePaused) override;

private:
	/** What the mappings of an action add up to in this frame. */
	struct FEvaluation
	{
		FVector Value = FVector::ZeroVector;
		ETriggerState State = ETriggerState::None;
	};

	FVector GetKeyValue(FAppliedKeyMapping& applied) const;
	void EvaluateMappings(TMap<const UInputAction*, FEvaluation>& evaluations, float deltaTime);
	static ETriggerEvent UpdateAction(FInputActionInstance& instance, const FEvaluation& evaluation, float deltaTime);

	UPROPERTY()
	TArray<FAppliedKeyMapping> AppliedMappings;
	UPROPERTY()
	TMap<TObjectPtr<const UInputAction>, FInputActionInstance> ActionInstances;
	TMap<const UInputAction*, FInputActionValue> InjectedValues;
};
