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
		const TCHAR* Name;
		const TCHAR* LongName;
		/** Short name for players, such as "LMB". Empty if there is none. */
		const TCHAR* ShortName;
		uint8 Kind;
	};

	constexpr FKeyDetails Keys[] = {
		{TEXT("AnyKey"), TEXT("Any Key"), TEXT(""), EKeyKind::Button},
		{TEXT("MouseX"), TEXT("Mouse X"), TEXT(""), EKeyKind::MouseAxis},
		{TEXT("MouseY"), TEXT("Mouse Y"), TEXT(""), EKeyKind::MouseAxis},
		{TEXT("Mouse2D"), TEXT("Mouse2D"), TEXT(""), EKeyKind::MouseAxis},
		{TEXT("MouseScrollUp"), TEXT("Mouse Wheel Up"), TEXT(""), EKeyKind::Button},
		{TEXT("MouseScrollDown"), TEXT("Mouse Wheel Down"), TEXT(""), EKeyKind::Button},
		{TEXT("MouseWheelAxis"), TEXT("Mouse Wheel Axis"), TEXT(""), EKeyKind::MouseAxis},
		{TEXT("LeftMouseButton"), TEXT("Left Mouse Button"), TEXT("LMB"), EKeyKind::MouseButton},
		{TEXT("RightMouseButton"), TEXT("Right Mouse Button"), TEXT("RMB"), EKeyKind::MouseButton},
		{TEXT("MiddleMouseButton"), TEXT("Middle Mouse Button"), TEXT("MMB"), EKeyKind::MouseButton},
		{TEXT("ThumbMouseButton"), TEXT("Thumb Mouse Button"), TEXT(""), EKeyKind::MouseButton},
		{TEXT("ThumbMouseButton2"), TEXT("Thumb Mouse Button2"), TEXT(""), EKeyKind::MouseButton},
		{TEXT("BackSpace"), TEXT("Back Space"), TEXT("Bksp"), EKeyKind::Button},
		{TEXT("Tab"), TEXT("Tab"), TEXT(""), EKeyKind::Button},
		{TEXT("Enter"), TEXT("Enter"), TEXT(""), EKeyKind::Button},
		{TEXT("Pause"), TEXT("Pause"), TEXT(""), EKeyKind::Button},
		{TEXT("CapsLock"), TEXT("Caps Lock"), TEXT(""), EKeyKind::Button},
		{TEXT("Escape"), TEXT("Escape"), TEXT("Esc"), EKeyKind::Button},
		{TEXT("SpaceBar"), TEXT("Space Bar"), TEXT("Space"), EKeyKind::Character},
		{TEXT("PageUp"), TEXT("Page Up"), TEXT("PgUp"), EKeyKind::Button},
		{TEXT("PageDown"), TEXT("Page Down"), TEXT("PgDn"), EKeyKind::Button},
		{TEXT("End"), TEXT("End"), TEXT(""), EKeyKind::Button},
		{TEXT("Home"), TEXT("Home"), TEXT(""), EKeyKind::Button},
		{TEXT("Left"), TEXT("Left"), TEXT(""), EKeyKind::Button},
		{TEXT("Up"), TEXT("Up"), TEXT(""), EKeyKind::Button},
		{TEXT("Right"), TEXT("Right"), TEXT(""), EKeyKind::Button},
		{TEXT("Down"), TEXT("Down"), TEXT(""), EKeyKind::Button},
		{TEXT("Insert"), TEXT("Insert"), TEXT("Ins"), EKeyKind::Button},
		{TEXT("Delete"), TEXT("Delete"), TEXT("Del"), EKeyKind::Button},
		{TEXT("Zero"), TEXT("0"), TEXT(""), EKeyKind::Character},
		{TEXT("One"), TEXT("1"), TEXT(""), EKeyKind::Character},
		{TEXT("Two"), TEXT("2"), TEXT(""), EKeyKind::Character},
		{TEXT("Three"), TEXT("3"), TEXT(""), EKeyKind::Character},
		{TEXT("Four"), TEXT("4"), TEXT(""), EKeyKind::Character},
		{TEXT("Five"), TEXT("5"), TEXT(""), EKeyKind::Character},
		{TEXT("Six"), TEXT("6"), TEXT(""), EKeyKind::Character},
		{TEXT("Seven"), TEXT("7"), TEXT(""), EKeyKind::Character},
		{TEXT("Eight"), TEXT("8"), TEXT(""), EKeyKind::Character},
		{TEXT("Nine"), TEXT("9"), TEXT(""), EKeyKind::Character},
		{TEXT("A"), TEXT("A"), TEXT(""), EKeyKind::Character},
		{TEXT("B"), TEXT("B"), TEXT(""), EKeyKind::Character},
		{TEXT("C"), TEXT("C"), TEXT(""), EKeyKind::Character},
		{TEXT("D"), TEXT("D"), TEXT(""), EKeyKind::Character},
		{TEXT("E"), TEXT("E"), TEXT(""), EKeyKind::Character},
		{TEXT("F"), TEXT("F"), TEXT(""), EKeyKind::Character},
		{TEXT("G"), TEXT("G"), TEXT(""), EKeyKind::Character},
		{TEXT("H"), TEXT("H"), TEXT(""), EKeyKind::Character},
		{TEXT("I"), TEXT("I"), TEXT(""), EKeyKind::Character},
		{TEXT("J"), TEXT("J"), TEXT(""), EKeyKind::Character},
		{TEXT("K"), TEXT("K"), TEXT(""), EKeyKind::Character},
		{TEXT("L"), TEXT("L"), TEXT(""), EKeyKind::Character},
		{TEXT("M"), TEXT("M"), TEXT(""), EKeyKind::Character},
		{TEXT("N"), TEXT("N"), TEXT(""), EKeyKind::Character},
		{TEXT("O"), TEXT("O"), TEXT(""), EKeyKind::Character},
		{TEXT("P"), TEXT("P"), TEXT(""), EKeyKind::Character},
		{TEXT("Q"), TEXT("Q"), TEXT(""), EKeyKind::Character},
		{TEXT("R"), TEXT("R"), TEXT(""), EKeyKind::Character},
		{TEXT("S"), TEXT("S"), TEXT(""), EKeyKind::Character},
		{TEXT("T"), TEXT("T"), TEXT(""), EKeyKind::Character},
		{TEXT("U"), TEXT("U"), TEXT(""), EKeyKind::Character},
		{TEXT("V"), TEXT("V"), TEXT(""), EKeyKind::Character},
		{TEXT("W"), TEXT("W"), TEXT(""), EKeyKind::Character},
		{TEXT("X"), TEXT("X"), TEXT(""), EKeyKind::Character},
		{TEXT("Y"), TEXT("Y"), TEXT(""), EKeyKind::Character},
		{TEXT("Z"), TEXT("Z"), TEXT(""), EKeyKind::Character},
		{TEXT("NumPadZero"), TEXT("Num 0"), TEXT(""), EKeyKind::Character},
		{TEXT("NumPadOne"), TEXT("Num 1"), TEXT(""), EKeyKind::Character},
		{TEXT("NumPadTwo"), TEXT("Num 2"), TEXT(""), EKeyKind::Character},
		{TEXT("NumPadThree"), TEXT("Num 3"), TEXT(""), EKeyKind::Character},
		{TEXT("NumPadFour"), TEXT("Num 4"), TEXT(""), EKeyKind::Character},
		{TEXT("NumPadFive"), TEXT("Num 5"), TEXT(""), EKeyKind::Character},
		{TEXT("NumPadSix"), TEXT("Num 6"), TEXT(""), EKeyKind::Character},
		{TEXT("NumPadSeven"), TEXT("Num 7"), TEXT(""), EKeyKind::Character},
		{TEXT("NumPadEight"), TEXT("Num 8"), TEXT(""), EKeyKind::Character},
		{TEXT("NumPadNine"), TEXT("Num 9"), TEXT(""), EKeyKind::Character},
		{TEXT("Multiply"), TEXT("Num *"), TEXT(""), EKeyKind::Character},
		{TEXT("Add"), TEXT("Num +"), TEXT(""), EKeyKind::Character},
		{TEXT("Subtract"), TEXT("Num -"), TEXT(""), EKeyKind::Character},
		{TEXT("Decimal"), TEXT("Num ."), TEXT(""), EKeyKind::Character},
		{TEXT("Divide"), TEXT("Num /"), TEXT(""), EKeyKind::Character},
		{TEXT("F1"), TEXT("F1"), TEXT(""), EKeyKind::Button},
		{TEXT("F2"), TEXT("F2"), TEXT(""), EKeyKind::Button},
		{TEXT("F3"), TEXT("F3"), TEXT(""), EKeyKind::Button},
		{TEXT("F4"), TEXT("F4"), TEXT(""), EKeyKind::Button},
		{TEXT("F5"), TEXT("F5"), TEXT(""), EKeyKind::Button},
		{TEXT("F6"), TEXT("F6"), TEXT(""), EKeyKind::Button},
		{TEXT("F7"), TEXT("F7"), TEXT(""), EKeyKind::Button},
		{TEXT("F8"), TEXT("F8"), TEXT(""), EKeyKind::Button},
		{TEXT("F9"), TEXT("F9"), TEXT(""), EKeyKind::Button},
		{TEXT("F10"), TEXT("F10"), TEXT(""), EKeyKind::Button},
		{TEXT("F11"), TEXT("F11"), TEXT(""), EKeyKind::Button},
		{TEXT("F12"), TEXT("F12"), TEXT(""), EKeyKind::Button},
		{TEXT("NumLock"), TEXT("Num Lock"), TEXT(""), EKeyKind::Button},
		{TEXT("ScrollLock"), TEXT("Scroll Lock"), TEXT(""), EKeyKind::Button},
		{TEXT("LeftShift"), TEXT("Left Shift"), TEXT("Shift"), EKeyKind::Modifier},
		{TEXT("RightShift"), TEXT("Right Shift"), TEXT("Shift"), EKeyKind::Modifier},
		{TEXT("LeftControl"), TEXT("Left Control"), TEXT("Ctrl"), EKeyKind::Modifier},
		{TEXT("RightControl"), TEXT("Right Control"), TEXT("Ctrl"), EKeyKind::Modifier},
		{TEXT("LeftAlt"), TEXT("Left Alt"), TEXT("Alt"), EKeyKind::Modifier},
		{TEXT("RightAlt"), TEXT("Right Alt"), TEXT("Alt"), EKeyKind::Modifier},
		{TEXT("LeftCommand"), TEXT("Left Command"), TEXT("Cmd"), EKeyKind::Modifier},
		{TEXT("RightCommand"), TEXT("Right Command"), TEXT("Cmd"), EKeyKind::Modifier},
		{TEXT("Semicolon"), TEXT(";"), TEXT(""), EKeyKind::Character},
		{TEXT("Equals"), TEXT("="), TEXT(""), EKeyKind::Character},
		{TEXT("Comma"), TEXT(","), TEXT(""), EKeyKind::Character},
		{TEXT("Underscore"), TEXT("_"), TEXT(""), EKeyKind::Character},
		{TEXT("Hyphen"), TEXT("-"), TEXT(""), EKeyKind::Character},
		{TEXT("Period"), TEXT("."), TEXT(""), EKeyKind::Character},
		{TEXT("Slash"), TEXT("/"), TEXT(""), EKeyKind::Character},
		{TEXT("Tilde"), TEXT("`"), TEXT(""), EKeyKind::Character},
		{TEXT("LeftBracket"), TEXT("["), TEXT(""), EKeyKind::Character},
		{TEXT("Backslash"), TEXT("\\"), TEXT(""), EKeyKind::Character},
		{TEXT("RightBracket"), TEXT("]"), TEXT(""), EKeyKind::Character},
		{TEXT("Apostrophe"), TEXT("'"), TEXT(""), EKeyKind::Character},
		{TEXT("Gamepad_Left2D"), TEXT("Gamepad Left2D"), TEXT(""), EKeyKind::Gamepad | EKeyKind::Analog},
		{TEXT("Gamepad_LeftX"), TEXT("Gamepad Left X"), TEXT(""), EKeyKind::Gamepad | EKeyKind::Analog},
		{TEXT("Gamepad_LeftY"), TEXT("Gamepad Left Y"), TEXT(""), EKeyKind::Gamepad | EKeyKind::Analog},
		{TEXT("Gamepad_Right2D"), TEXT("Gamepad Right2D"), TEXT(""), EKeyKind::Gamepad | EKeyKind::Analog},
		{TEXT("Gamepad_RightX"), TEXT("Gamepad Right X"), TEXT(""), EKeyKind::Gamepad | EKeyKind::Analog},
		{TEXT("Gamepad_RightY"), TEXT("Gamepad Right Y"), TEXT(""), EKeyKind::Gamepad | EKeyKind::Analog},
		{TEXT("Gamepad_LeftTriggerAxis"), TEXT("Gamepad Left Trigger Axis"), TEXT(""), EKeyKind::Gamepad | EKeyKind::Analog},
		{TEXT("Gamepad_RightTriggerAxis"), TEXT("Gamepad Right Trigger Axis"), TEXT(""), EKeyKind::Gamepad | EKeyKind::Analog},
		{TEXT("Gamepad_LeftThumbstick"), TEXT("Gamepad Left Thumbstick"), TEXT(""), EKeyKind::Gamepad},
		{TEXT("Gamepad_RightThumbstick"), TEXT("Gamepad Right Thumbstick"), TEXT(""), EKeyKind::Gamepad},
		{TEXT("Gamepad_Special_Left"), TEXT("Gamepad Special Left"), TEXT(""), EKeyKind::Gamepad},
		{TEXT("Gamepad_Special_Right"), TEXT("Gamepad Special Right"), TEXT(""), EKeyKind::Gamepad},
		{TEXT("Gamepad_FaceButton_Bottom"), TEXT("Gamepad Face Button Bottom"), TEXT(""), EKeyKind::Gamepad},
		{TEXT("Gamepad_FaceButton_Right"), TEXT("Gamepad Face Button Right"), TEXT(""), EKeyKind::Gamepad},
		{TEXT("Gamepad_FaceButton_Left"), TEXT("Gamepad Face Button Left"), TEXT(""), EKeyKind::Gamepad},
		{TEXT("Gamepad_FaceButton_Top"), TEXT("Gamepad Face Button Top"), TEXT(""), EKeyKind::Gamepad},
		{TEXT("Gamepad_LeftShoulder"), TEXT("Gamepad Left Shoulder"), TEXT(""), EKeyKind::Gamepad},
		{TEXT("Gamepad_RightShoulder"), TEXT("Gamepad Right Shoulder"), TEXT(""), EKeyKind::Gamepad},
		{TEXT("Gamepad_LeftTrigger"), TEXT("Gamepad Left Trigger"), TEXT(""), EKeyKind::Gamepad},
		{TEXT("Gamepad_RightTrigger"), TEXT("Gamepad Right Trigger"), TEXT(""), EKeyKind::Gamepad},
		{TEXT("Gamepad_DPad_Up"), TEXT("Gamepad DPad Up"), TEXT(""), EKeyKind::Gamepad},
		{TEXT("Gamepad_DPad_Down"), TEXT("Gamepad DPad Down"), TEXT(""), EKeyKind::Gamepad},
		{TEXT("Gamepad_DPad_Right"), TEXT("Gamepad DPad Right"), TEXT(""), EKeyKind::Gamepad},
		{TEXT("Gamepad_DPad_Left"), TEXT("Gamepad DPad Left"), TEXT(""), EKeyKind::Gamepad},
		{TEXT("Gamepad_LeftStick_Up"), TEXT("Gamepad Left Stick Up"), TEXT(""), EKeyKind::Gamepad},
		{TEXT("Gamepad_LeftStick_Down"), TEXT("Gamepad Left Stick Down"), TEXT(""), EKeyKind::Gamepad},
		{TEXT("Gamepad_LeftStick_Right"), TEXT("Gamepad Left Stick Right"), TEXT(""), EKeyKind::Gamepad},
		{TEXT("Gamepad_LeftStick_Left"), TEXT("Gamepad Left Stick Left"), TEXT(""), EKeyKind::Gamepad},
		{TEXT("Gamepad_RightStick_Up"), TEXT("Gamepad Right Stick Up"), TEXT(""), EKeyKind::Gamepad},
		{TEXT("Gamepad_RightStick_Down"), TEXT("Gamepad Right Stick Down"), TEXT(""), EKeyKind::Gamepad},
		{TEXT("Gamepad_RightStick_Right"), TEXT("Gamepad Right Stick Right"), TEXT(""), EKeyKind::Gamepad},
		{TEXT("Gamepad_RightStick_Left"), TEXT("Gamepad Right Stick Left"), TEXT(""), EKeyKind::Gamepad},
		{TEXT("Virtual_Accept"), TEXT("Virtual Accept"), TEXT(""), EKeyKind::Gamepad},
		{TEXT("Virtual_Back"), TEXT("Virtual Back"), TEXT(""), EKeyKind::Gamepad},
	};

	const FKeyDetails* FindKey(FName name)
	{
		static const TMap<FName, const FKeyDetails*> byName = []
		{
			TMap<FName, const FKeyDetails*> map;
			for (const FKeyDetails& key : Keys)
			{
				map.Add(key.Name, &key);
			}
			return map;
		}();
		return byName.FindRef(name);
	}

	bool HasKind(FName name, uint8 kind)
	{
		const FKeyDetails* const key = FindKey(name);
		return key && (key->Kind & kind) != 0;
	}
}

#define DEFINE_KEY(Name) const FKey EKeys::Name(TEXT(#Name))
DEFINE_KEY(AnyKey);
DEFINE_KEY(MouseX);
DEFINE_KEY(MouseY);
DEFINE_KEY(Mouse2D);
DEFINE_KEY(MouseScrollUp);
DEFINE_KEY(MouseScrollDown);
DEFINE_KEY(MouseWheelAxis);
DEFINE_KEY(LeftMouseButton);
DEFINE_KEY(RightMouseButton);
DEFINE_KEY(MiddleMouseButton);
DEFINE_KEY(ThumbMouseButton);
DEFINE_KEY(ThumbMouseButton2);
DEFINE_KEY(BackSpace);
DEFINE_KEY(Tab);
DEFINE_KEY(Enter);
DEFINE_KEY(Pause);
DEFINE_KEY(CapsLock);
DEFINE_KEY(Escape);
DEFINE_KEY(SpaceBar);
DEFINE_KEY(PageUp);
DEFINE_KEY(PageDown);
DEFINE_KEY(End);
DEFINE_KEY(Home);
DEFINE_KEY(Left);
DEFINE_KEY(Up);
DEFINE_KEY(Right);
DEFINE_KEY(Down);
DEFINE_KEY(Insert);
DEFINE_KEY(Delete);
DEFINE_KEY(Zero);
DEFINE_KEY(One);
DEFINE_KEY(Two);
DEFINE_KEY(Three);
DEFINE_KEY(Four);
DEFINE_KEY(Five);
DEFINE_KEY(Six);
DEFINE_KEY(Seven);
DEFINE_KEY(Eight);
DEFINE_KEY(Nine);
DEFINE_KEY(A);
DEFINE_KEY(B);
DEFINE_KEY(C);
DEFINE_KEY(D);
DEFINE_KEY(E);
DEFINE_KEY(F);
DEFINE_KEY(G);
DEFINE_KEY(H);
DEFINE_KEY(I);
DEFINE_KEY(J);
DEFINE_KEY(K);
DEFINE_KEY(L);
DEFINE_KEY(M);
DEFINE_KEY(N);
DEFINE_KEY(O);
DEFINE_KEY(P);
DEFINE_KEY(Q);
DEFINE_KEY(R);
DEFINE_KEY(S);
DEFINE_KEY(T);
DEFINE_KEY(U);
DEFINE_KEY(V);
DEFINE_KEY(W);
DEFINE_KEY(X);
DEFINE_KEY(Y);
DEFINE_KEY(Z);
DEFINE_KEY(NumPadZero);
DEFINE_KEY(NumPadOne);
DEFINE_KEY(NumPadTwo);
DEFINE_KEY(NumPadThree);
DEFINE_KEY(NumPadFour);
DEFINE_KEY(NumPadFive);
DEFINE_KEY(NumPadSix);
DEFINE_KEY(NumPadSeven);
DEFINE_KEY(NumPadEight);
DEFINE_KEY(NumPadNine);
DEFINE_KEY(Multiply);
DEFINE_KEY(Add);
DEFINE_KEY(Subtract);
DEFINE_KEY(Decimal);
DEFINE_KEY(Divide);
DEFINE_KEY(F1);
DEFINE_KEY(F2);
DEFINE_KEY(F3);
DEFINE_KEY(F4);
DEFINE_KEY(F5);
DEFINE_KEY(F6);
DEFINE_KEY(F7);
DEFINE_KEY(F8);
DEFINE_KEY(F9);
DEFINE_KEY(F10);
DEFINE_KEY(F11);
DEFINE_KEY(F12);
DEFINE_KEY(NumLock);
DEFINE_KEY(ScrollLock);
DEFINE_KEY(LeftShift);
DEFINE_KEY(RightShift);
DEFINE_KEY(LeftControl);
DEFINE_KEY(RightControl);
DEFINE_KEY(LeftAlt);
DEFINE_KEY(RightAlt);
DEFINE_KEY(LeftCommand);
DEFINE_KEY(RightCommand);
DEFINE_KEY(Semicolon);
DEFINE_KEY(Equals);
DEFINE_KEY(Comma);
DEFINE_KEY(Underscore);
DEFINE_KEY(Hyphen);
DEFINE_KEY(Period);
DEFINE_KEY(Slash);
DEFINE_KEY(Tilde);
DEFINE_KEY(LeftBracket);
DEFINE_KEY(Backslash);
DEFINE_KEY(RightBracket);
DEFINE_KEY(Apostrophe);
DEFINE_KEY(Gamepad_Left2D);
DEFINE_KEY(Gamepad_LeftX);
DEFINE_KEY(Gamepad_LeftY);
DEFINE_KEY(Gamepad_Right2D);
DEFINE_KEY(Gamepad_RightX);
DEFINE_KEY(Gamepad_RightY);
DEFINE_KEY(Gamepad_LeftTriggerAxis);
DEFINE_KEY(Gamepad_RightTriggerAxis);
DEFINE_KEY(Gamepad_LeftThumbstick);
DEFINE_KEY(Gamepad_RightThumbstick);
DEFINE_KEY(Gamepad_Special_Left);
DEFINE_KEY(Gamepad_Special_Right);
DEFINE_KEY(Gamepad_FaceButton_Bottom);
DEFINE_KEY(Gamepad_FaceButton_Right);
DEFINE_KEY(Gamepad_FaceButton_Left);
DEFINE_KEY(Gamepad_FaceButton_Top);
DEFINE_KEY(Gamepad_LeftShoulder);
DEFINE_KEY(Gamepad_RightShoulder);
DEFINE_KEY(Gamepad_LeftTrigger);
DEFINE_KEY(Gamepad_RightTrigger);
DEFINE_KEY(Gamepad_DPad_Up);
DEFINE_KEY(Gamepad_DPad_Down);
DEFINE_KEY(Gamepad_DPad_Right);
DEFINE_KEY(Gamepad_DPad_Left);
DEFINE_KEY(Gamepad_LeftStick_Up);
DEFINE_KEY(Gamepad_LeftStick_Down);
DEFINE_KEY(Gamepad_LeftStick_Right);
DEFINE_KEY(Gamepad_LeftStick_Left);
DEFINE_KEY(Gamepad_RightStick_Up);
DEFINE_KEY(Gamepad_RightStick_Down);
DEFINE_KEY(Gamepad_RightStick_Right);
DEFINE_KEY(Gamepad_RightStick_Left);
DEFINE_KEY(Virtual_Accept);
DEFINE_KEY(Virtual_Back);
const FKey EKeys::Invalid;

bool FKey::IsValid() const
{
	return FindKey(KeyName) != nullptr;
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
	const FKeyDetails* const key = FindKey(KeyName);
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
