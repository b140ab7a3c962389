#pragma once

#include "InputCoreTypes.h"
#include "Math/Vector2D.h"
#include "Events.generated.h"

// Input events for widgets and the viewport. Any code may create them.

struct FModifierKeysState
{
	bool IsShiftDown() const { return bIsLeftShiftDown || bIsRightShiftDown; }
	bool IsControlDown() const { return bIsLeftControlDown || bIsRightControlDown; }
	bool IsAltDown() const { return bIsLeftAltDown || bIsRightAltDown; }
	bool IsCommandDown() const { return bIsLeftCommandDown || bIsRightCommandDown; }

	bool bIsLeftShiftDown = false;
	bool bIsRightShiftDown = false;
	bool bIsLeftControlDown = false;
	bool bIsRightControlDown = false;
	bool bIsLeftAltDown = false;
	bool bIsRightAltDown = false;
	bool bIsLeftCommandDown = false;
	bool bIsRightCommandDown = false;
};

USTRUCT(BlueprintType)
struct FInputEvent
{
	GENERATED_BODY()

	FInputEvent() = default;
	FInputEvent(const FModifierKeysState& modifiers, int32 userIndex, bool isRepeat)
		: Modifiers(modifiers), UserIndex(userIndex), bIsRepeat(isRepeat)
	{
	}

	/** Returns true if the event is repeated automatically because the key is held. */
	bool IsRepeat() const { return bIsRepeat; }
	int32 GetUserIndex() const { return UserIndex; }
	const FModifierKeysState& GetModifierKeys() const { return Modifiers; }
	bool IsShiftDown() const { return Modifiers.IsShiftDown(); }
	bool IsControlDown() const { return Modifiers.IsControlDown(); }
	bool IsAltDown() const { return Modifiers.IsAltDown(); }
	bool IsCommandDown() const { return Modifiers.IsCommandDown(); }

private:
	FModifierKeysState Modifiers;
	int32 UserIndex = 0;
	bool bIsRepeat = false;
};

USTRUCT(BlueprintType)
struct FKeyEvent : public FInputEvent
{
	GENERATED_BODY()

	FKeyEvent() = default;
	FKeyEvent(const FKey& key, const FModifierKeysState& modifiers = FModifierKeysState(), int32 userIndex = 0,
		bool isRepeat = false, uint32 characterCode = 0, uint32 keyCode = 0)
		: FInputEvent(modifiers, userIndex, isRepeat), Key(key)
	{
	}

	const FKey& GetKey() const { return Key; }

private:
	FKey Key;
};

struct FCharacterEvent : public FInputEvent
{
	explicit FCharacterEvent(TCHAR character, const FModifierKeysState& modifiers = FModifierKeysState(), int32 userIndex = 0)
		: FInputEvent(modifiers, userIndex, false), Character(character)
	{
	}

	TCHAR GetCharacter() const { return Character; }

private:
	TCHAR Character;
};

/** A movement of a stick or trigger. */
USTRUCT(BlueprintType)
struct FAnalogInputEvent : public FKeyEvent
{
	GENERATED_BODY()

	FAnalogInputEvent() = default;
	FAnalogInputEvent(const FKey& key, float value, int32 userIndex = 0)
		: FKeyEvent(key, FModifierKeysState(), userIndex), Value(value)
	{
	}

	float GetAnalogValue() const { return Value; }

private:
	float Value = 0.f;
};

USTRUCT(BlueprintType)
struct FPointerEvent : public FInputEvent
{
	GENERATED_BODY()

	FPointerEvent() = default;
	FPointerEvent(const FVector2D& screenPosition, const FVector2D& lastScreenPosition, const FKey& effectingButton = FKey(),
		float wheelDelta = 0.f, const FModifierKeysState& modifiers = FModifierKeysState(), int32 userIndex = 0)
		: FInputEvent(modifiers, userIndex, false)
		, ScreenSpacePosition(screenPosition)
		, LastScreenSpacePosition(lastScreenPosition)
		, EffectingButton(effectingButton)
		, WheelDelta(wheelDelta)
	{
	}

	const FVector2D& GetScreenSpacePosition() const { return ScreenSpacePosition; }
	FVector2D GetCursorDelta() const { return ScreenSpacePosition - LastScreenSpacePosition; }
	/** Returns the button that caused the event. */
	const FKey& GetEffectingButton() const { return EffectingButton; }
	float GetWheelDelta() const { return WheelDelta; }

private:
	FVector2D ScreenSpacePosition = FVector2D::ZeroVector;
	FVector2D LastScreenSpacePosition = FVector2D::ZeroVector;
	FKey EffectingButton;
	float WheelDelta = 0.f;
};

UENUM(BlueprintType)
enum class EFocusCause : uint8
{
	Mouse,
	Navigation,
	SetDirectly,
	Cleared,
	OtherWidgetLostFocus,
	WindowActivate,
};

USTRUCT(BlueprintType)
struct FFocusEvent
{
	GENERATED_BODY()

	FFocusEvent() = default;
	FFocusEvent(EFocusCause cause, uint32 user) : User(user), Cause(cause) {}

	EFocusCause GetCause() const { return Cause; }
	uint32 GetUser() const { return User; }

private:
	uint32 User = 0;
	EFocusCause Cause = EFocusCause::SetDirectly;
};
