#include "InputCoreTypes.h"

#include "Misc/Char.h"

namespace
{
	/** Properties of a key, as flags that can be combined. */
	enum EKeyKind : uint8
	{
		Button = 0,
		Modifier = 1,
		Gamepad = 2,
		MouseButton = 4,
		MouseAxis = 8,
		Analog = 16,
		Character = 32
	};

	struct FKeyDetails
	{
		const TCHAR* LongName;
		/** Short name for players, such as "LMB". Empty if there is none. */
		const TCHAR* ShortName;
		uint8 Kind;
	};

	/** Returns all keys. The definitions of the keys below fill this map when the program starts. */
	TMap<FName, FKeyDetails>& GetKeys()
	{
		static TMap<FName, FKeyDetails> keys;
		return keys;
	}

	FKey AddKey(const TCHAR* name, const FKeyDetails& details)
	{
		GetKeys().Add(name, details);
		return name;
	}

	bool HasKind(FName name, uint8 kind)
	{
		const FKeyDetails* const key = GetKeys().Find(name);
		return key && (key->Kind & kind) != 0;
	}
}

#define DEFINE_KEY(Name, LongName, ShortName, Kind)                                                                              \
	const FKey EKeys::Name = AddKey(TEXT(#Name), {TEXT(LongName), TEXT(ShortName), Kind})
DEFINE_KEY(AnyKey, "Any Key", "", Button);
DEFINE_KEY(MouseX, "Mouse X", "", MouseAxis);
DEFINE_KEY(MouseY, "Mouse Y", "", MouseAxis);
DEFINE_KEY(Mouse2D, "Mouse2D", "", MouseAxis);
DEFINE_KEY(MouseScrollUp, "Mouse Wheel Up", "", Button);
DEFINE_KEY(MouseScrollDown, "Mouse Wheel Down", "", Button);
DEFINE_KEY(MouseWheelAxis, "Mouse Wheel Axis", "", MouseAxis);
DEFINE_KEY(LeftMouseButton, "Left Mouse Button", "LMB", MouseButton);
DEFINE_KEY(RightMouseButton, "Right Mouse Button", "RMB", MouseButton);
DEFINE_KEY(MiddleMouseButton, "Middle Mouse Button", "MMB", MouseButton);
DEFINE_KEY(ThumbMouseButton, "Thumb Mouse Button", "", MouseButton);
DEFINE_KEY(ThumbMouseButton2, "Thumb Mouse Button2", "", MouseButton);
DEFINE_KEY(BackSpace, "Back Space", "Bksp", Button);
DEFINE_KEY(Tab, "Tab", "", Button);
DEFINE_KEY(Enter, "Enter", "", Button);
DEFINE_KEY(Pause, "Pause", "", Button);
DEFINE_KEY(CapsLock, "Caps Lock", "", Button);
DEFINE_KEY(Escape, "Escape", "Esc", Button);
DEFINE_KEY(SpaceBar, "Space Bar", "Space", Character);
DEFINE_KEY(PageUp, "Page Up", "PgUp", Button);
DEFINE_KEY(PageDown, "Page Down", "PgDn", Button);
DEFINE_KEY(End, "End", "", Button);
DEFINE_KEY(Home, "Home", "", Button);
DEFINE_KEY(Left, "Left", "", Button);
DEFINE_KEY(Up, "Up", "", Button);
DEFINE_KEY(Right, "Right", "", Button);
DEFINE_KEY(Down, "Down", "", Button);
DEFINE_KEY(Insert, "Insert", "Ins", Button);
DEFINE_KEY(Delete, "Delete", "Del", Button);
DEFINE_KEY(Zero, "0", "", Character);
DEFINE_KEY(One, "1", "", Character);
DEFINE_KEY(Two, "2", "", Character);
DEFINE_KEY(Three, "3", "", Character);
DEFINE_KEY(Four, "4", "", Character);
DEFINE_KEY(Five, "5", "", Character);
DEFINE_KEY(Six, "6", "", Character);
DEFINE_KEY(Seven, "7", "", Character);
DEFINE_KEY(Eight, "8", "", Character);
DEFINE_KEY(Nine, "9", "", Character);
DEFINE_KEY(A, "A", "", Character);
DEFINE_KEY(B, "B", "", Character);
DEFINE_KEY(C, "C", "", Character);
DEFINE_KEY(D, "D", "", Character);
DEFINE_KEY(E, "E", "", Character);
DEFINE_KEY(F, "F", "", Character);
DEFINE_KEY(G, "G", "", Character);
DEFINE_KEY(H, "H", "", Character);
DEFINE_KEY(I, "I", "", Character);
DEFINE_KEY(J, "J", "", Character);
DEFINE_KEY(K, "K", "", Character);
DEFINE_KEY(L, "L", "", Character);
DEFINE_KEY(M, "M", "", Character);
DEFINE_KEY(N, "N", "", Character);
DEFINE_KEY(O, "O", "", Character);
DEFINE_KEY(P, "P", "", Character);
DEFINE_KEY(Q, "Q", "", Character);
DEFINE_KEY(R, "R", "", Character);
DEFINE_KEY(S, "S", "", Character);
DEFINE_KEY(T, "T", "", Character);
DEFINE_KEY(U, "U", "", Character);
DEFINE_KEY(V, "V", "", Character);
DEFINE_KEY(W, "W", "", Character);
DEFINE_KEY(X, "X", "", Character);
DEFINE_KEY(Y, "Y", "", Character);
DEFINE_KEY(Z, "Z", "", Character);
DEFINE_KEY(NumPadZero, "Num 0", "", Character);
DEFINE_KEY(NumPadOne, "Num 1", "", Character);
DEFINE_KEY(NumPadTwo, "Num 2", "", Character);
DEFINE_KEY(NumPadThree, "Num 3", "", Character);
DEFINE_KEY(NumPadFour, "Num 4", "", Character);
DEFINE_KEY(NumPadFive, "Num 5", "", Character);
DEFINE_KEY(NumPadSix, "Num 6", "", Character);
DEFINE_KEY(NumPadSeven, "Num 7", "", Character);
DEFINE_KEY(NumPadEight, "Num 8", "", Character);
DEFINE_KEY(NumPadNine, "Num 9", "", Character);
DEFINE_KEY(Multiply, "Num *", "", Character);
DEFINE_KEY(Add, "Num +", "", Character);
DEFINE_KEY(Subtract, "Num -", "", Character);
DEFINE_KEY(Decimal, "Num .", "", Character);
DEFINE_KEY(Divide, "Num /", "", Character);
DEFINE_KEY(F1, "F1", "", Button);
DEFINE_KEY(F2, "F2", "", Button);
DEFINE_KEY(F3, "F3", "", Button);
DEFINE_KEY(F4, "F4", "", Button);
DEFINE_KEY(F5, "F5", "", Button);
DEFINE_KEY(F6, "F6", "", Button);
DEFINE_KEY(F7, "F7", "", Button);
DEFINE_KEY(F8, "F8", "", Button);
DEFINE_KEY(F9, "F9", "", Button);
DEFINE_KEY(F10, "F10", "", Button);
DEFINE_KEY(F11, "F11", "", Button);
DEFINE_KEY(F12, "F12", "", Button);
DEFINE_KEY(NumLock, "Num Lock", "", Button);
DEFINE_KEY(ScrollLock, "Scroll Lock", "", Button);
DEFINE_KEY(LeftShift, "Left Shift", "Shift", Modifier);
DEFINE_KEY(RightShift, "Right Shift", "Shift", Modifier);
DEFINE_KEY(LeftControl, "Left Control", "Ctrl", Modifier);
DEFINE_KEY(RightControl, "Right Control", "Ctrl", Modifier);
DEFINE_KEY(LeftAlt, "Left Alt", "Alt", Modifier);
DEFINE_KEY(RightAlt, "Right Alt", "Alt", Modifier);
DEFINE_KEY(LeftCommand, "Left Command", "Cmd", Modifier);
DEFINE_KEY(RightCommand, "Right Command", "Cmd", Modifier);
DEFINE_KEY(Semicolon, ";", "", Character);
DEFINE_KEY(Equals, "=", "", Character);
DEFINE_KEY(Comma, ",", "", Character);
DEFINE_KEY(Underscore, "_", "", Character);
DEFINE_KEY(Hyphen, "-", "", Character);
DEFINE_KEY(Period, ".", "", Character);
DEFINE_KEY(Slash, "/", "", Character);
DEFINE_KEY(Tilde, "`", "", Character);
DEFINE_KEY(LeftBracket, "[", "", Character);
DEFINE_KEY(Backslash, "\\", "", Character);
DEFINE_KEY(RightBracket, "]", "", Character);
DEFINE_KEY(Apostrophe, "'", "", Character);
DEFINE_KEY(Gamepad_Left2D, "Gamepad Left2D", "", Gamepad | Analog);
DEFINE_KEY(Gamepad_LeftX, "Gamepad Left X", "", Gamepad | Analog);
DEFINE_KEY(Gamepad_LeftY, "Gamepad Left Y", "", Gamepad | Analog);
DEFINE_KEY(Gamepad_Right2D, "Gamepad Right2D", "", Gamepad | Analog);
DEFINE_KEY(Gamepad_RightX, "Gamepad Right X", "", Gamepad | Analog);
DEFINE_KEY(Gamepad_RightY, "Gamepad Right Y", "", Gamepad | Analog);
DEFINE_KEY(Gamepad_LeftTriggerAxis, "Gamepad Left Trigger Axis", "", Gamepad | Analog);
DEFINE_KEY(Gamepad_RightTriggerAxis, "Gamepad Right Trigger Axis", "", Gamepad | Analog);
DEFINE_KEY(Gamepad_LeftThumbstick, "Gamepad Left Thumbstick", "", Gamepad);
DEFINE_KEY(Gamepad_RightThumbstick, "Gamepad Right Thumbstick", "", Gamepad);
DEFINE_KEY(Gamepad_Special_Left, "Gamepad Special Left", "", Gamepad);
DEFINE_KEY(Gamepad_Special_Right, "Gamepad Special Right", "", Gamepad);
DEFINE_KEY(Gamepad_FaceButton_Bottom, "Gamepad Face Button Bottom", "", Gamepad);
DEFINE_KEY(Gamepad_FaceButton_Right, "Gamepad Face Button Right", "", Gamepad);
DEFINE_KEY(Gamepad_FaceButton_Left, "Gamepad Face Button Left", "", Gamepad);
DEFINE_KEY(Gamepad_FaceButton_Top, "Gamepad Face Button Top", "", Gamepad);
DEFINE_KEY(Gamepad_LeftShoulder, "Gamepad Left Shoulder", "", Gamepad);
DEFINE_KEY(Gamepad_RightShoulder, "Gamepad Right Shoulder", "", Gamepad);
DEFINE_KEY(Gamepad_LeftTrigger, "Gamepad Left Trigger", "", Gamepad);
DEFINE_KEY(Gamepad_RightTrigger, "Gamepad Right Trigger", "", Gamepad);
DEFINE_KEY(Gamepad_DPad_Up, "Gamepad DPad Up", "", Gamepad);
DEFINE_KEY(Gamepad_DPad_Down, "Gamepad DPad Down", "", Gamepad);
DEFINE_KEY(Gamepad_DPad_Right, "Gamepad DPad Right", "", Gamepad);
DEFINE_KEY(Gamepad_DPad_Left, "Gamepad DPad Left", "", Gamepad);
DEFINE_KEY(Gamepad_LeftStick_Up, "Gamepad Left Stick Up", "", Gamepad);
DEFINE_KEY(Gamepad_LeftStick_Down, "Gamepad Left Stick Down", "", Gamepad);
DEFINE_KEY(Gamepad_LeftStick_Right, "Gamepad Left Stick Right", "", Gamepad);
DEFINE_KEY(Gamepad_LeftStick_Left, "Gamepad Left Stick Left", "", Gamepad);
DEFINE_KEY(Gamepad_RightStick_Up, "Gamepad Right Stick Up", "", Gamepad);
DEFINE_KEY(Gamepad_RightStick_Down, "Gamepad Right Stick Down", "", Gamepad);
DEFINE_KEY(Gamepad_RightStick_Right, "Gamepad Right Stick Right", "", Gamepad);
DEFINE_KEY(Gamepad_RightStick_Left, "Gamepad Right Stick Left", "", Gamepad);
DEFINE_KEY(Virtual_Accept, "Virtual Accept", "", Gamepad);
DEFINE_KEY(Virtual_Back, "Virtual Back", "", Gamepad);
const FKey EKeys::Invalid;

bool FKey::IsValid() const
{
	return GetKeys().Contains(KeyName);
}

bool FKey::IsModifierKey() const
{
	return HasKind(KeyName, EKeyKind::Modifier);
}

bool FKey::IsGamepadKey() const
{
	return HasKind(KeyName, EKeyKind::Gamepad);
}

bool FKey::IsMouseButton() const
{
	return HasKind(KeyName, EKeyKind::MouseButton);
}

bool FKey::TypesText() const
{
	return HasKind(KeyName, EKeyKind::Character);
}

bool FKey::IsAnalog() const
{
	return HasKind(KeyName, EKeyKind::Analog | EKeyKind::MouseAxis);
}

bool FKey::IsMouseAxis() const
{
	return HasKind(KeyName, EKeyKind::MouseAxis);
}

FKey FKey::GetVirtualKey() const
{
	return *this == EKeys::Gamepad_FaceButton_Bottom  ? EKeys::Virtual_Accept
		   : *this == EKeys::Gamepad_FaceButton_Right ? EKeys::Virtual_Back
													  : *this;
}

FText FKey::GetDisplayName(bool longName) const
{
	const FKeyDetails* const key = GetKeys().Find(KeyName);
	if (!key)
	{
		return FText::FromName(KeyName);
	}
	return FText::FromString(longName || !key->ShortName[0] ? key->LongName : key->ShortName);
}

bool FKey::ExportTextItem(FString& out, uint32) const
{
	out += KeyName.ToString();
	return true;
}

bool FKey::ImportTextItem(const TCHAR*& text, uint32)
{
	const TCHAR* end = text;
	while (FChar::IsAlnum(*end) || *end == '_')
	{
		++end;
	}
	const FKey key(*FString(FStringView(text, int32(end - text))));
	// Accepts "None", which stands for EKeys::Invalid. Rejects all other names that are not a key.
	if (end == text || (!key.IsValid() && key != EKeys::Invalid))
	{
		return false;
	}
	*this = key;
	text = end;
	return true;
}
