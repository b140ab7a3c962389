#include "TestScreen.h"

#include "Framework/Application/SlateApplication.h"
#include "TestDisk.h"
#include "Widgets/Input/IVirtualKeyboardEntry.h"

namespace
{
	FModifierKeysState GetModifiers()
	{
		const auto isHeld = [](const FKey& key) { return FSlateApplication::Get().IsKeyHeld(key); };
		return {isHeld(EKeys::LeftShift), isHeld(EKeys::RightShift), isHeld(EKeys::LeftControl), isHeld(EKeys::RightControl),
			isHeld(EKeys::LeftAlt), isHeld(EKeys::RightAlt), isHeld(EKeys::LeftCommand), isHeld(EKeys::RightCommand)};
	}

	FPointerEvent MakePointerEvent(const FKey& button, float wheelDelta = 0.f, const FVector2D& delta = FVector2D::ZeroVector)
	{
		const FVector2D position = FSlateApplication::Get().GetCursorUser()->GetCursorPosition();
		return FPointerEvent(position + delta, position, button, wheelDelta, GetModifiers());
	}
}

/** Repeats the last pressed key, as a keyboard does. */
class FTestScreen::FKeyRepeat : public IInputProcessor
{
public:
	void Tick(const float deltaTime, FSlateApplication& application) override
	{
		for (TimeToNext -= deltaTime; Key.IsValid() && TimeToNext <= 1e-4f; TimeToNext += 0.05f)
		{
			application.ProcessKeyDownEvent(FKeyEvent(Key, GetModifiers(), 0, true));
		}
	}
	void Start(const FKey& key)
	{
		Key = key;
		TimeToNext = 0.5f;
	}
	void Stop(const FKey& key) { Key = Key == key ? EKeys::Invalid : Key; }

private:
	FKey Key = EKeys::Invalid;
	float TimeToNext = 0.f;
};

FTestScreen::FTurn::FTurn(const FTestScreen* screen)
	: Before(FSlateApplication::SetCurrent(screen ? screen->Application.Get() : nullptr))
	, DiskBefore(FTestDisk::Use(screen ? screen->Disk.Get() : nullptr))
{
}

FTestScreen::FTurn::~FTurn()
{
	FTestDisk::Use(DiskBefore);
	FSlateApplication::SetCurrent(Before);
}

FTestScreen::FTestScreen(bool isAlone, bool hasDisk)
	: Disk(hasDisk ? new FTestDisk : nullptr), Application(FSlateApplication::Make()), KeyRepeat(MakeShared<FKeyRepeat>())
{
	Application->RegisterInputPreProcessor(KeyRepeat);
	if (isAlone)
	{
		FSlateApplication::SetCurrent(Application.Get());
	}
}

FTestScreen::~FTestScreen()
{
	if (FSlateApplication::IsInitialized() && &FSlateApplication::Get() == Application.Get())
	{
		FSlateApplication::SetCurrent(nullptr);
	}
}

bool FTestScreen::Press(const FKey& key)
{
	const FTurn turn(this);
	if (key.IsMouseButton())
	{
		return FSlateApplication::Get().ProcessMouseButtonDownEvent(MakePointerEvent(key));
	}
	KeyRepeat->Start(key);
	return FSlateApplication::Get().ProcessKeyDownEvent(FKeyEvent(key, GetModifiers()));
}

bool FTestScreen::Release(const FKey& key)
{
	const FTurn turn(this);
	if (key.IsMouseButton())
	{
		return FSlateApplication::Get().ProcessMouseButtonUpEvent(MakePointerEvent(key));
	}
	KeyRepeat->Stop(key);
	return FSlateApplication::Get().ProcessKeyUpEvent(FKeyEvent(key, GetModifiers()));
}

bool FTestScreen::Tap(const FKey& key)
{
	const bool isTaken = Press(key);
	Release(key);
	return isTaken;
}

void FTestScreen::Type(const TCHAR* text)
{
	const FTurn turn(this);
	for (; *text; ++text)
	{
		FSlateApplication::Get().ProcessKeyCharEvent(FCharacterEvent(*text));
	}
}

bool FTestScreen::MoveStick(const FKey& axis, float value)
{
	const FTurn turn(this);
	const bool isTaken = FSlateApplication::Get().ProcessAnalogInputEvent(FAnalogInputEvent(axis, value));
	const struct
	{
		FKey Axis;
		FKey Key;
		float Way;
	} keys[] = {{EKeys::Gamepad_LeftX, EKeys::Gamepad_LeftStick_Left, -1.f},
		{EKeys::Gamepad_LeftX, EKeys::Gamepad_LeftStick_Right, 1.f}, {EKeys::Gamepad_LeftY, EKeys::Gamepad_LeftStick_Down, -1.f},
		{EKeys::Gamepad_LeftY, EKeys::Gamepad_LeftStick_Up, 1.f}};
	for (const auto& each : keys)
	{
		const bool isFar = axis == each.Axis && value * each.Way > 0.5f;
		if (axis == each.Axis && isFar != FSlateApplication::Get().IsKeyHeld(each.Key))
		{
			isFar ? Press(each.Key) : Release(each.Key);
		}
	}
	return isTaken;
}

bool FTestScreen::MoveMouse(const FVector2D& delta)
{
	const FTurn turn(this);
	return FSlateApplication::Get().ProcessMouseMoveEvent(MakePointerEvent(EKeys::Invalid, 0.f, delta));
}

bool FTestScreen::TurnWheel(float notches)
{
	const FTurn turn(this);
	return FSlateApplication::Get().ProcessMouseWheelOrGestureEvent(MakePointerEvent(EKeys::Invalid, notches));
}

void FTestScreen::PointAt(const TSharedPtr<SWidget>& widget)
{
	const FTurn turn(this);
	FSlateApplication::Get().GetCursorUser()->SetWidgetUnderCursor(widget);
}

bool FTestScreen::Click(const TSharedPtr<SWidget>& widget)
{
	PointAt(widget);
	return Tap(EKeys::LeftMouseButton);
}

FString FTestScreen::GetVirtualKeyboardText() const
{
	const FTurn turn(this);
	const TSharedPtr<IVirtualKeyboardEntry> entry = FSlateApplication::Get().GetVirtualKeyboardEntry();
	return entry ? entry->GetText().ToString() : FString();
}

void FTestScreen::AnswerVirtualKeyboard(const TCHAR* text, bool isCanceled)
{
	const FTurn turn(this);
	const TSharedPtr<IVirtualKeyboardEntry> entry = FSlateApplication::Get().GetVirtualKeyboardEntry();
	FSlateApplication::Get().ShowVirtualKeyboard(false, 0);
	entry->SetTextFromVirtualKeyboard(
		FText::FromString(text), isCanceled ? ETextEntryType::TextEntryCanceled : ETextEntryType::TextEntryAccepted);
}
