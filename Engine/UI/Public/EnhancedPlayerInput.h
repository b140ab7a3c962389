#pragma once

#include "GameFramework/PlayerInput.h"
#include "InputMappingContext.h"
#include "EnhancedPlayerInput.generated.h"

class UEnhancedInputComponent;

/** An active mapping with its own triggers, which store state. */
USTRUCT()
struct FAppliedKeyMapping
{
	GENERATED_BODY()

	UPROPERTY()
	FEnhancedActionKeyMapping Mapping;
	/** Actions that all have to be held. */
	UPROPERTY()
	TArray<TObjectPtr<const UInputAction>> Chords;
	/** Position of the mapping in the content. Used to recognize it after a rebuild. */
	UPROPERTY()
	TObjectPtr<const UInputMappingContext> Context;
	int32 IndexInContext = INDEX_NONE;

	/** True if the key was held at the last check. */
	bool bWasHeld = false;
	/** True if the key is used for this mapping. Decided when the key is pressed, and kept until it is released. */
	bool bHasKey = false;
};

/** Player input that also converts keys to actions, using the active mapping contexts. */
UCLASS(Config = Input, Transient)
class ENGINE_API UEnhancedPlayerInput : public UPlayerInput
{
	GENERATED_BODY()

public:
	/** Returns the active mappings, with contexts, priorities and the player's own keys applied. */
	TArray<FEnhancedActionKeyMapping> GetEnhancedActionMappings() const;

	/** Sets the active mappings, highest priority first. Mappings that were active before keep the state of their triggers. */
	void SetAppliedMappings(TArray<FAppliedKeyMapping> mappings, bool ignorePressedKeys);

protected:
	bool IsKeyHandledByAction(const FKey& key) const override;
	void EvaluateInputDelegates(const TArray<UInputComponent*>& stack, const float deltaTime, const bool gamePaused) override;

private:
	/** Combined value and state of all mappings of an action, at one moment of a frame (see FKeyState::NumMoments). */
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
	/** Determines which mappings use the held keys. */
	void ShareKeys(int32 moment);
	bool MayTakeKey(const FAppliedKeyMapping& applied, const FActionArray& heldActions) const;
	void EvaluateMappings(TMap<const UInputAction*, FEvaluation>& evaluations, int32 moment, float deltaTime);
	/** Updates all actions for a moment of the frame and returns their events. */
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
