#include "Framework/Application/AnalogCursor.h"

#include "Framework/Application/SlateApplication.h"

namespace
{
	FPointerEvent MakeClick(const FSlateApplication& application)
	{
		const FVector2D position = application.GetCursorUser()->GetCursorPosition();
		return FPointerEvent(position, position, EKeys::LeftMouseButton);
	}

	/**
	 * Returns true for the keys that stand for the directions of the left stick. When the stick is pushed far enough, events for these keys
	 * are sent, too.
	 */
	bool IsLeftStick(const FKey& key)
	{
		return key == EKeys::Gamepad_LeftStick_Left || key == EKeys::Gamepad_LeftStick_Right ||
			   key == EKeys::Gamepad_LeftStick_Up || key == EKeys::Gamepad_LeftStick_Down;
	}
}

void FAnalogCursor::Tick(const float deltaTime, FSlateApplication& application)
{
	const FVector2D wish = Stick.Size() > DeadZone ? Stick * MaxSpeed : FVector2D::ZeroVector;
	const FVector2D change = wish - Speed;
	const double atMost = Mode == AnalogCursorMode::Direct || wish.IsZero() ? change.Size() : Acceleration * deltaTime;
	Speed = change.Size() > atMost ? Speed + change * (atMost / change.Size()) : wish;
	if (!Speed.IsZero())
	{
		const FVector2D position = application.GetCursorUser()->GetCursorPosition();
		application.ProcessMouseMoveEvent(FPointerEvent(position + Speed * deltaTime, position));
	}
}

bool FAnalogCursor::HandleKeyDownEvent(FSlateApplication& application, const FKeyEvent& event)
{
	if (event.GetKey().GetVirtualKey() != EKeys::Virtual_Accept)
	{
		return IsLeftStick(event.GetKey());
	}
	if (!event.IsRepeat())
	{
		application.ProcessMouseButtonDownEvent(MakeClick(application));
	}
	return true;
}

bool FAnalogCursor::HandleKeyUpEvent(FSlateApplication& application, const FKeyEvent& event)
{
	if (event.GetKey().GetVirtualKey() != EKeys::Virtual_Accept)
	{
		return IsLeftStick(event.GetKey());
	}
	application.ProcessMouseButtonUpEvent(MakeClick(application));
	return true;
}

bool FAnalogCursor::HandleAnalogInputEvent(FSlateApplication&, const FAnalogInputEvent& event)
{
	if (event.GetKey() == EKeys::Gamepad_LeftX)
	{
		Stick.X = event.GetAnalogValue();
		return true;
	}
	if (event.GetKey() == EKeys::Gamepad_LeftY)
	{
		// Inverted, because up is positive on a stick but negative on the screen.
		Stick.Y = -event.GetAnalogValue();
		return true;
	}
	return false;
}
