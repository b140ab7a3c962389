#pragma once

#include "InputCoreTypes.h"
#include "UObject/Object.h"
#include "PlayerInput.generated.h"

class APlayerController;
class UInputComponent;
class UWorld;

/** One thing that a key did, on its way to a player. */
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

/** What is known of one key. Changes only while a player's input is processed. */
struct FKeyState
{
	int32 NumPresses() const { return EventCounts[IE_Pressed] + EventCounts[IE_DoubleClick]; }

	// A key may go up and down several times between two frames. So that each press counts, however long a frame is, those who look
	// at the key as held or not look at it in several moments. A key that was let go again is held until the next frame.

	int32 NumMoments() const { return NumPresses() == 0 ? 1 : 2 * NumPresses() - (bHeldPrevious ? 0 : 1); }
	bool IsHeldAt(int32 moment) const
	{
		return NumPresses() == 0 ? bDown : moment >= NumMoments() || (NumMoments() - moment) % 2 == 1;
	}

	FVector RawValue = FVector::ZeroVector;
	/** With dead zone, sensitivity and inversion of its axis. */
	FVector Value = FVector::ZeroVector;
	/** World real time, in seconds. */
	double LastUpDownTransitionTime = 0.;
	/** How often each event came since the last frame. */
	uint8 EventCounts[IE_MAX] = {};
	uint8 SampleCount = 0;
	uint8 bDown : 1 = false;
	uint8 bDownPrevious : 1 = false;
	/** At the end of the last frame, for those who look at it in moments. */
	uint8 bHeldPrevious : 1 = false;
};

/** A name that screens and old bindings use for keys. */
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

/**
 * The keys of a local player: which are down, and who is told.
 *
 * Events gather until the controller processes the input of a frame.
 */
UCLASS(Within = PlayerController, Config = Input, Transient)
class ENGINE_API UPlayerInput : public UObject
{
	GENERATED_BODY()

public:
	UPlayerInput();

	APlayerController* GetOuterAPlayerController() const;
	UWorld* GetWorld() const override;

	/** True when the key does something in the game. */
	virtual bool InputKey(const FInputKeyParams& params);
	/** Turns what has gathered into key states, then tells the bindings, top of the stack first. */
	virtual void ProcessInputStack(const TArray<UInputComponent*>& stack, const float deltaTime, const bool gamePaused);
	/** Every held key is released at once, sticks come to rest, and bindings are told. From inside a binding: once all have heard. */
	virtual void FlushPressedKeys();

	bool IsPressed(const FKey& key) const;
	const FKeyState* GetKeyState(const FKey& key) const { return KeyStateMap.Find(key); }
	bool IsShiftPressed() const { return IsPressed(EKeys::LeftShift) || IsPressed(EKeys::RightShift); }
	bool IsCtrlPressed() const { return IsPressed(EKeys::LeftControl) || IsPressed(EKeys::RightControl); }
	bool IsAltPressed() const { return IsPressed(EKeys::LeftAlt) || IsPressed(EKeys::RightAlt); }
	bool IsCmdPressed() const { return IsPressed(EKeys::LeftCommand) || IsPressed(EKeys::RightCommand); }

	/** In the order of the configuration. */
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
	/** As if the player did it, with the next frame: for a key or stick whose end nobody will hear of. */
	void LetGo(const FKey& key);
	virtual bool IsKeyHandledByAction(const FKey& key) const;
	/** Spreads the mouse's samples over frames. Index 0 is X, 1 is Y. */
	virtual float SmoothMouse(float mouse, uint8& sampleCount, int32 index);
	virtual void EvaluateKeyMapState(const float deltaTime, const bool gamePaused);
	virtual void EvaluateInputDelegates(const TArray<UInputComponent*>& stack, const float deltaTime, const bool gamePaused);

	/** Handlers may change bindings, keys and the stack, so all calls of a frame are settled before the first is made. */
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
