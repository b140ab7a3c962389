#include "Interface/QPGamepadCursor.h"

#include "Engine/LocalPlayer.h"
#include "Framework/Application/SlateApplication.h"
#include "GameFramework/InputMode.h"
#include "GameFramework/PlayerController.h"

TSharedPtr<FQPGamepadCursor> FQPGamepadCursor::ActiveCursor;

FQPGamepadCursor::FQPGamepadCursor(const APlayerController* player, float radius)
	: Radius(FMath::Max(radius, 16.f)), PlayerContext(player ? player->GetLocalPlayer() : nullptr)
{
	MaxSpeed = 500.f;
}

bool FQPGamepadCursor::HandleKeyDownEvent(FSlateApplication& application, const FKeyEvent& event)
{
	const FKey& key = event.GetKey();
	bUsesDpadFocus |= key == EKeys::Gamepad_DPad_Up || key == EKeys::Gamepad_DPad_Down || key == EKeys::Gamepad_DPad_Left ||
					  key == EKeys::Gamepad_DPad_Right;
	bIsPressingFocus = bUsesDpadFocus && key.GetVirtualKey() == EKeys::Virtual_Accept;
	return !bIsPressingFocus && FAnalogCursor::HandleKeyDownEvent(application, event);
}

bool FQPGamepadCursor::HandleKeyUpEvent(FSlateApplication& application, const FKeyEvent& event)
{
	const bool isForFocus = bIsPressingFocus && event.GetKey().GetVirtualKey() == EKeys::Virtual_Accept;
	return !isForFocus && FAnalogCursor::HandleKeyUpEvent(application, event);
}

bool FQPGamepadCursor::HandleAnalogInputEvent(FSlateApplication& application, const FAnalogInputEvent& event)
{
	const bool isForCursor = FAnalogCursor::HandleAnalogInputEvent(application, event);
	bUsesDpadFocus &= !isForCursor || FMath::Abs(event.GetAnalogValue()) <= DeadZone;
	return isForCursor;
}

void FQPGamepadCursor::EnableAnalogCursor(APlayerController* player, const TSharedPtr<SWidget>& widgetToFocus)
{
	if (!player)
	{
		return;
	}
	if (!ActiveCursor && FSlateApplication::IsInitialized())
	{
		ActiveCursor = MakeShared<FQPGamepadCursor>(player, 32.f);
		ActiveCursor->SetMode(AnalogCursorMode::Direct);
		FSlateApplication::Get().RegisterInputPreProcessor(ActiveCursor);
		FSlateApplication::Get().SetCursorRadius(ActiveCursor->GetRadius());
		// Releases all keys. Otherwise, the player would keep walking while the sticks move the cursor.
		player->FlushPressedKeys();
	}
	player->SetInputMode(FInputModeGameAndUI().SetWidgetToFocus(widgetToFocus));
}

void FQPGamepadCursor::DisableAnalogCursor(APlayerController* player)
{
	if (player)
	{
		RemoveCursor();
		player->SetInputMode(FInputModeGameOnly());
	}
}

void FQPGamepadCursor::RemoveCursor()
{
	if (ActiveCursor && FSlateApplication::IsInitialized())
	{
		FSlateApplication::Get().UnregisterInputPreProcessor(ActiveCursor);
		FSlateApplication::Get().SetCursorRadius(0.f);
		ActiveCursor.Reset();
	}
}
