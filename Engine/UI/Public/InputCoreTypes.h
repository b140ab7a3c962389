#pragma once

#include "CoreMinimal.h"
#include "InputCoreTypes.generated.h"

UENUM(BlueprintType)
enum EInputEvent : int
{
	IE_Pressed,
	IE_Released,
	/** The key is still held. This event is repeated at the repeat rate of the keyboard. */
	IE_Repeat,
	IE_DoubleClick,
	IE_Axis,
	IE_MAX
};

UENUM(BlueprintType)
enum class EInputDeviceType : uint8
{
	MouseAndKeyboard,
	Gamepad
};

/** A key, button or stick, identified by its name. */
USTRUCT(BlueprintType)
struct ENGINE_API FKey
{
	GENERATED_BODY()

	FKey() = default;
	FKey(FName name) : KeyName(name) {}
	FKey(const TCHAR* name) : KeyName(name) {}

	/** Returns true if there is a key with this name. */
	bool IsValid() const;
	bool IsModifierKey() const;
	bool IsGamepadKey() const;
	bool IsMouseButton() const;
	/** Returns true if the key types a character in a text field. */
	bool TypesText() const;
	/** Returns true if the key has a continuous value, as sticks and triggers do. */
	bool IsAnalog() const;
	/** Returns true if the key stands for mouse movement. Its value is the movement since the last frame. */
	bool IsMouseAxis() const;

	/** Returns Virtual_Accept or Virtual_Back if the key is the gamepad button for accept or back. Otherwise returns the key itself. */
	FKey GetVirtualKey() const;

	FName GetFName() const { return KeyName; }
	FString ToString() const { return KeyName.ToString(); }
	/** Returns a name for players, such as "Left Mouse Button", or the short name, such as "LMB". */
	FText GetDisplayName(bool longName = true) const;

	bool operator==(const FKey& other) const { return KeyName == other.KeyName; }
	friend uint32 GetTypeHash(const FKey& key) { return GetTypeHash(key.KeyName); }

	/** Write and read a key as its name. */
	bool ExportTextItem(FString& out, uint32 portFlags) const;
	bool ImportTextItem(const TCHAR*& text, uint32 portFlags);

private:
	UPROPERTY()
	FName KeyName;
};

template <>
struct TStructOpsTypeTraits<FKey> : TStructOpsTypeTraitsBase2<FKey>
{
	enum
	{
		WithIdenticalViaEquality = true,
		WithExportTextItem = true,
		WithImportTextItem = true,
	};
};

struct ENGINE_API EKeys
{
	static const FKey AnyKey;

	static const FKey MouseX, MouseY, Mouse2D, MouseScrollUp, MouseScrollDown, MouseWheelAxis;
	static const FKey LeftMouseButton, RightMouseButton, MiddleMouseButton, ThumbMouseButton, ThumbMouseButton2;

	static const FKey BackSpace, Tab, Enter, Pause, CapsLock, Escape, SpaceBar, PageUp, PageDown, End, Home;
	static const FKey Left, Up, Right, Down, Insert, Delete;
	static const FKey Zero, One, Two, Three, Four, Five, Six, Seven, Eight, Nine;
	static const FKey A, B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z;
	static const FKey NumPadZero, NumPadOne, NumPadTwo, NumPadThree, NumPadFour, NumPadFive, NumPadSix, NumPadSeven, NumPadEight,
		NumPadNine, Multiply, Add, Subtract, Decimal, Divide;
	static const FKey F1, F2, F3, F4, F5, F6, F7, F8, F9, F10, F11, F12;
	static const FKey NumLock, ScrollLock, LeftShift, RightShift, LeftControl, RightControl, LeftAlt, RightAlt, LeftCommand,
		RightCommand;
	static const FKey Semicolon, Equals, Comma, Underscore, Hyphen, Period, Slash, Tilde, LeftBracket, Backslash, RightBracket,
		Apostrophe;

	static const FKey Gamepad_Left2D, Gamepad_LeftX, Gamepad_LeftY, Gamepad_Right2D, Gamepad_RightX, Gamepad_RightY;
	static const FKey Gamepad_LeftTriggerAxis, Gamepad_RightTriggerAxis, Gamepad_LeftThumbstick, Gamepad_RightThumbstick;
	static const FKey Gamepad_Special_Left, Gamepad_Special_Right;
	static const FKey Gamepad_FaceButton_Bottom, Gamepad_FaceButton_Right, Gamepad_FaceButton_Left, Gamepad_FaceButton_Top;
	static const FKey Gamepad_LeftShoulder, Gamepad_RightShoulder, Gamepad_LeftTrigger, Gamepad_RightTrigger;
	static const FKey Gamepad_DPad_Up, Gamepad_DPad_Down, Gamepad_DPad_Right, Gamepad_DPad_Left;
	static const FKey Gamepad_LeftStick_Up, Gamepad_LeftStick_Down, Gamepad_LeftStick_Right, Gamepad_LeftStick_Left;
	static const FKey Gamepad_RightStick_Up, Gamepad_RightStick_Down, Gamepad_RightStick_Right, Gamepad_RightStick_Left;

	/** Gamepad buttons for accept and back. They can be different buttons on different gamepads. */
	static const FKey Virtual_Accept, Virtual_Back;

	/** Means that there is no key. */
	static const FKey Invalid;
};
