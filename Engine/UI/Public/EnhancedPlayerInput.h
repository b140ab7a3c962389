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
	/** Where it stands in the content. */
	UPROPERTY()
	TObjectPtr<const UInputMappingContext> Context;
	int32 IndexInContext = INDEX_NONE;

	/** The key was held when it was last looked at. */
	bool bWasHeld = false;
	/** The key counts for this mapping. Settled when it is pressed: whoever holds it then has it until it is let go. */
	bool bHasKey = false;
};

/** Player input that also turns keys into actions, by the mapping contexts that apply. */
UCLASS(Config = Input, Transient)
class ENGINE_API UEnhancedPlayerInput : public UPlayerInput
{
	GENERATED_BODY()

public:
	/** What applies now, after contexts, priorities and the player's own keys. */
	TArray<FEnhancedActionKeyMapping> GetEnhancedActionMappings() const;

	/** Highest priority first. Mappings that stay keep what their triggers remember. */
	void SetAppliedMappings(TArray<FAppliedKeyMapping> mappings, bool ignorePressedKeys);

protected:
	bool IsKeyHandledByAction(const FKey& key) const override;
	void EvaluateInputDelegates(const TArray<UInputComponent*>& stack, const float deltaTime, const bool gamePaused) override;

private:
	/** What the mappings of an action add up to at a moment. */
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
	/** Which mappings the keys that are held count for. */
	void ShareKeys(int32 moment);
	bool MayTakeKey(const FAppliedKeyMapping& applied, const FActionArray& heldActions) const;
	void EvaluateMappings(TMap<const UInputAction*, FEvaluation>& evaluations, int32 moment, float deltaTime);
	/** What becomes of all actions at a moment of the frame. */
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
