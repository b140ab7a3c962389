#pragma once

#include "InputCoreTypes.h"
#include "UObject/Object.h"
#include "PlayerInput.generated.h"

class APlayerController;
class UInputComponent;
class UWorld;

/** An event of a key that is passed to a player. */
struct FInputKeyParams
{
	FInputKeyParams() = default;
	FInputKeyParams(const FKey& key, EInputEvent event, double delta = 1., bool isGamepadOverride = false)
		: FInputKeyParams(key, event, FVector(delta, 0., 0.), isGamepadOverride)
	{
	}
	FInputKeyParams(const FKey& key, EInputEvent event, const FVector& delta, bool isGamepadOverride = false)
		: Key(key), Event(event), Delta(delta), bIsGamepadOverride(isGamepadOverride)
	{
	}

	FKey Key;
	int32 InputDevice = 0;
	EInputEvent Event = IE_Pressed;
	int32 NumSamples = 1;
	float DeltaTime = 1.f / 60;
	FVector Delta = FVector::ZeroVector;
	bool bIsGamepadOverride = false;
};

/** State of a key. Changes only while a player's input is processed. */
struct FKeyState
{
	int32 NumPresses() const { return EventCounts[IE_Pressed] + EventCounts[IE_DoubleClick]; }

	// Moments are the states of a key within one frame, so that actions notice each press. Two presses give: held, released, held.

	int32 NumMoments() const { return NumPresses() == 0 ? 1 : 2 * NumPresses() - (bHeldPrevious ? 0 : 1); }
	bool IsHeldAt(int32 moment) const
	{
		return NumPresses() == 0 ? bDown : moment >= NumMoments() || (NumMoments() - moment) % 2 == 1;
	}

	FVector RawValue = FVector::ZeroVector;
	/** Value after dead zone, sensitivity and inversion were applied. */
	FVector Value = FVector::ZeroVector;
	/** Real time of the world, in seconds, at which the key was last pressed or released. */
	double LastUpDownTransitionTime = 0.;
	/** Number of events of each type since the last frame. */
	uint8 EventCounts[IE_MAX] = {};
	uint8 SampleCount = 0;
	uint8 bDown : 1 = false;
	uint8 bDownPrevious : 1 = false;
	/** True if actions saw the key as held at the end of the previous frame (see IsHeldAt). */
	uint8 bHeldPrevious : 1 = false;
};

USTRUCT(BlueprintType)
struct FInputActionKeyMapping
{
	GENERATED_BODY()

	bool operator==(const FInputActionKeyMapping&) const = default;

	UPROPERTY(EditAnywhere)
	FName ActionName;
	UPROPERTY(EditAnywhere)
	bool bShift = false;
	UPROPERTY(EditAnywhere)
	bool bCtrl = false;
	UPROPERTY(EditAnywhere)
	bool bAlt = false;
	UPROPERTY(EditAnywhere)
	bool bCmd = false;
	UPROPERTY(EditAnywhere)
	FKey Key;
};

USTRUCT()
struct FInputAxisProperties
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere)
	float DeadZone = 0.f;
	UPROPERTY(EditAnywhere)
	float Sensitivity = 1.f;
	UPROPERTY(EditAnywhere)
	float Exponent = 1.f;
	UPROPERTY(EditAnywhere)
	bool bInvert = false;
};

USTRUCT()
struct FInputAxisConfigEntry
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere)
	FName AxisKeyName;
	UPROPERTY(EditAnywhere)
	FInputAxisProperties AxisProperties;
};

/** Stores a local player's key states. Collects events until the controller processes input, then calls the bound functions. */
UCLASS(Within = PlayerController, Config = Input, Transient)
class ENGINE_API UPlayerInput : public UObject
{
	GENERATED_BODY()

public:
	UPlayerInput();

	APlayerController* GetOuterAPlayerController() const;
	UWorld* GetWorld() const override;

	/** Adds an event. Returns true if an action is bound to the key. */
	virtual bool InputKey(const FInputKeyParams& params);
	/** Applies the collected events, then calls the bound functions. The top of the input stack comes first. */
	virtual void ProcessInputStack(const TArray<UInputComponent*>& stack, const float deltaTime, const bool gamePaused);
	/** Releases all held keys and sticks, and calls the bound functions. Delayed while bound functions are being called. */
	virtual void FlushPressedKeys();

	bool IsPressed(const FKey& key) const;
	const FKeyState* GetKeyState(const FKey& key) const { return KeyStateMap.Find(key); }
	bool IsShiftPressed() const { return IsPressed(EKeys::LeftShift) || IsPressed(EKeys::RightShift); }
	bool IsCtrlPressed() const { return IsPressed(EKeys::LeftControl) || IsPressed(EKeys::RightControl); }
	bool IsAltPressed() const { return IsPressed(EKeys::LeftAlt) || IsPressed(EKeys::RightAlt); }
	bool IsCmdPressed() const { return IsPressed(EKeys::LeftCommand) || IsPressed(EKeys::RightCommand); }

	/** Returns the keys of an action, in the order of the configuration. */
	TArray<FInputActionKeyMapping> GetKeysForAction(FName actionName) const;

	void SetMouseSensitivity(float x, float y);
	void SetMouseSensitivity(float sensitivity) { SetMouseSensitivity(sensitivity, sensitivity); }
	float GetMouseSensitivityX() const;
	float GetMouseSensitivityY() const;

	UPROPERTY(Config)
	TArray<FInputActionKeyMapping> ActionMappings;
	UPROPERTY(Config)
	TArray<FInputAxisConfigEntry> AxisConfig;

protected:
	TMap<FKey, FKeyState>& GetKeyStateMap() { return KeyStateMap; }
	/** Simulates the release of a held key or stick. Used when the real release will not be received. */
	void LetGo(const FKey& key);
	virtual bool IsKeyHandledByAction(const FKey& key) const;
	/** Smooths mouse movement over several frames. Index 0 is X, 1 is Y. */
	virtual float SmoothMouse(float mouse, uint8& sampleCount, int32 index);
	virtual void EvaluateKeyMapState(const float deltaTime, const bool gamePaused);
	virtual void EvaluateInputDelegates(const TArray<UInputComponent*>& stack, const float deltaTime, const bool gamePaused);

	/** A pending call of a bound function. Calls are collected first, because functions may change bindings, keys and the input stack. */
	struct FKeyCall
	{
		TDelegate<void(FKey)> Handler;
		FKey Key;
	};
	TArray<FKeyCall> FindKeyCalls(const TArray<UInputComponent*>& stack, bool gamePaused) const;

private:
	FInputAxisProperties* FindAxis(const FKey& key);
	FVector MassageAxis(const FKey& key, const FVector& rawValue);
	void PairAxes();
	bool AreModifiersDown(bool shift, bool ctrl, bool alt, bool cmd) const;

	TMap<FKey, FKeyState> KeyStateMap;
	TArray<FInputKeyParams> Gathered;
	float SmoothedMouse[2] = {0.f, 0.f};
	bool bIsProcessing = false;
	bool bFlushesAfterwards = false;
};
