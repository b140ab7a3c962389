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
		// The game does not hear any more how the stick comes back.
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
