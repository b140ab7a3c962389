#pragma once

#include "GameFramework/PlayerInput.h"
#include "InputMappingContext.h"
#include "EnhancedPlayerInput.generated.h"

class UEnhancedInputComponent;

/** An active mapping, with its own trigger objects. Triggers store state, so they cannot be shared. */
USTRUCT()
struct FAppliedKeyMapping
{
	GENERATED_BODY()

	UPROPERTY()
	FEnhancedActionKeyMapping Mapping;
	/** Actions that have to be held together with the key. */
	UPROPERTY()
	TArray<TObjectPtr<const UInputAction>> Chords;
	/** Context that contains the mapping. Together with IndexInContext, it identifies the mapping when all mappings are computed again. */
	UPROPERTY()
	TObjectPtr<const UInputMappingContext> Context;
	int32 IndexInContext = INDEX_NONE;

	/** True if the key was held at the last check. */
	bool bWasHeld = false;
	/** True if this mapping received the current key press. False if a combination such as Shift+G received it. */
	bool bHasKey = false;
};

/** Player input that also converts keys to input actions, with the active mapping contexts. */
UCLASS(Config = Input, Transient)
class ENGINE_API UEnhancedPlayerInput : public UPlayerInput
{
	GENERATED_BODY()

public:
	/** Returns the active mappings. Contexts, priorities and the keys that the player has chosen are already taken into account. */
	TArray<FEnhancedActionKeyMapping> GetEnhancedActionMappings() const;

	/** Sets the active mappings, highest priority first. If a mapping was already active, its triggers keep their state. */
	void SetAppliedMappings(TArray<FAppliedKeyMapping> mappings, bool ignorePressedKeys);

protected:
	bool IsKeyHandledByAction(const FKey& key) const override;
	void EvaluateInputDelegates(const TArray<UInputComponent*>& stack, const float deltaTime, const bool gamePaused) override;

private:
	/** Combined value and state of all mappings of an action. */
	struct FEvaluation
	{
		FVector Value = FVector::ZeroVector;
		ETriggerState State = ETriggerState::None;
	};
	struct FActionEvents
	{
		const UInputAction* Action;
		ETriggerEvent Events;
	};
	struct FActionCall;
	using FActionArray = TArray<const UInputAction*, TInlineAllocator<16>>;

	const FKeyState& GetState(const FAppliedKeyMapping& applied) const;
	/** Determines which mappings may use the keys that are held. */
	void ShareKeys(int32 moment);
	bool MayTakeKey(const FAppliedKeyMapping& applied, const FActionArray& heldActions) const;
	void EvaluateMappings(TMap<const UInputAction*, FEvaluation>& evaluations, int32 moment, float deltaTime);
	/** Updates all actions and returns their events. Called several times in a frame if a key was pressed repeatedly. */
	TArray<FActionEvents> UpdateActions(int32 moment, float deltaTime, bool gamePaused);
	static ETriggerEvent UpdateAction(FInputActionInstance& instance, const FEvaluation& evaluation, float deltaTime);
	void FindActionCalls(
		const TArray<UInputComponent*>& stack, const TArray<FActionEvents>& events, TArray<FActionCall>& calls) const;

	UPROPERTY()
	TArray<FAppliedKeyMapping> AppliedMappings;
	UPROPERTY()
	TMap<TObjectPtr<const UInputAction>, FInputActionInstance> ActionInstances;
	TMap<const UInputAction*, FInputActionValue> InjectedValues;
};
