// Buttons for whoever has no screen.

#include "Components/EditableText.h"
#include "Engine/Engine.h"
#include "Engine/World.h"
#include "Framework/Application/SlateApplication.h"
#include "GameFramework/PlayerController.h"
#include "HAL/IConsoleManager.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPHUDBase.h"
#include "Interface/QPPopupWidget.h"
#include "Interface/QPPopupWidgetContent.h"
#include "Logging/LogMacros.h"
#include "Misc/CoreGlobals.h"

DEFINE_LOG_CATEGORY_STATIC(LogScreen, Log, All);

namespace
{
	/** What lies on top comes first: the popup, the last window, the screen itself. */
	UWidget* FindOnScreen(const UQPBaseUI& screen, const FName& name)
	{
		TArray<const UUserWidget*> layers;
		if (const UQPPopupWidget* const popup = screen.GetPopup())
		{
			layers.Append({popup->GetContent(), popup});
		}
		const UQPGameUI* const game = Cast<UQPGameUI>(&screen);
		if (game && game->HasActiveInteractWidget())
		{
			layers.Add(game->GetInteractWidgetStack().Last());
		}
		layers.Add(&screen);
		UWidget* found = nullptr;
		for (const UUserWidget* const layer : layers)
		{
			found = found || !layer ? found : layer->GetWidgetFromName(name);
		}
		return found;
	}

	/** With the mouse, as somebody at the screen would. */
	void Press(const TArray<FString>& words)
	{
		const APlayerController* const player = GWorld ? GEngine->GetFirstLocalPlayerController(GWorld) : nullptr;
		const AQPHUDBase* const hud = player ? player->GetHUD<AQPHUDBase>() : nullptr;
		const UQPBaseUI* const screen = hud ? hud->GetBaseUI() : nullptr;
		const UWidget* const button = screen && !words.IsEmpty() ? FindOnScreen(*screen, FName(*words[0])) : nullptr;
		if (!button || !button->GetCachedWidget())
		{
			UE_LOG(LogScreen, Warning, TEXT("There is no such button on the screen"));
			return;
		}
		if (UEditableText* const line = Cast<UEditableText>(FindOnScreen(*screen, TEXT("Line"))))
		{
			line->SetText(FText::FromString(FString::Join(TArray<FString>(words.GetData() + 1, words.Num() - 1), TEXT(" "))));
		}
		FSlateApplication& screenInput = FSlateApplication::Get();
		const TSharedPtr<FSlateUser> mouse = screenInput.GetCursorUser();
		const FPointerEvent click(mouse->GetCursorPosition(), mouse->GetCursorPosition(), EKeys::LeftMouseButton);
		mouse->SetWidgetUnderCursor(button->GetCachedWidget());
		screenInput.ProcessMouseButtonDownEvent(click);
		screenInput.ProcessMouseButtonUpEvent(click);
		mouse->SetWidgetUnderCursor(nullptr);
	}
	const FAutoConsoleCommand PressCommand(TEXT("Press"),
		TEXT("Presses a button of the screen by its name. Words behind it are written into the line beside it first."),
		FConsoleCommandWithArgsDelegate::CreateStatic(&Press));
}
