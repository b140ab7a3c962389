// Buttons and keys for whoever has no screen.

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
#include "Tickable.h"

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

	void Click(const UWidget& button)
	{
		FSlateApplication& screen = FSlateApplication::Get();
		const TSharedPtr<FSlateUser> mouse = screen.GetCursorUser();
		const FPointerEvent click(mouse->GetCursorPosition(), mouse->GetCursorPosition(), EKeys::LeftMouseButton);
		mouse->SetWidgetUnderCursor(button.GetCachedWidget());
		screen.ProcessMouseButtonDownEvent(click);
		screen.ProcessMouseButtonUpEvent(click);
		mouse->SetWidgetUnderCursor(nullptr);
	}

	/** False while there is nothing of that name. */
	bool Press(const TArray<FString>& words)
	{
		const APlayerController* const player = GWorld ? GEngine->GetFirstLocalPlayerController(GWorld) : nullptr;
		const AQPHUDBase* const hud = player ? player->GetHUD<AQPHUDBase>() : nullptr;
		const UQPBaseUI* const screen = hud ? hud->GetBaseUI() : nullptr;
		const UWidget* const button = screen ? FindOnScreen(*screen, FName(*words[0])) : nullptr;
		const FKey key(*words[0]);
		if (button && button->GetCachedWidget())
		{
			if (UEditableText* const line = Cast<UEditableText>(FindOnScreen(*screen, TEXT("Line"))))
			{
				const TArray<FString> rest(words.GetData() + 1, words.Num() - 1);
				line->SetText(FText::FromString(FString::Join(rest, TEXT(" "))));
			}
			Click(*button);
		}
		else if (key.IsValid())
		{
			FSlateApplication::Get().ProcessKeyDownEvent(FKeyEvent(key, FModifierKeysState()));
			FSlateApplication::Get().ProcessKeyUpEvent(FKeyEvent(key, FModifierKeysState()));
		}
		else
		{
			return false;
		}
		return true;
	}

	/** As somebody at the screen would: one after the other, and each as soon as its button is there. */
	class FPresses : public FTickableGameObject
	{
	public:
		TStatId GetStatId() const override { RETURN_QUICK_DECLARE_CYCLE_STAT(FPresses, STATGROUP_Tickables); }
		bool IsTickable() const override { return !Waiting.IsEmpty(); }
		bool IsTickableWhenPaused() const override { return true; }
		void Tick(float deltaSeconds) override
		{
			constexpr float patience = 5.f;
			WaitTime += deltaSeconds;
			const bool isDone = Press(Waiting[0]);
			UE_CLOG(!isDone && WaitTime > patience, LogScreen, Warning, TEXT("There is neither a button nor a key %s"),
				*Waiting[0][0]);
			if (isDone || WaitTime > patience)
			{
				Waiting.RemoveAt(0);
				WaitTime = 0.f;
			}
		}

		TArray<TArray<FString>> Waiting;

	private:
		float WaitTime = 0.f;
	};

	FPresses Presses;
	const FAutoConsoleCommand PressCommand(TEXT("Press"),
		TEXT("Presses a button of the screen, or a key, by its name. Words behind a button are written into the line beside it "
			 "first."),
		FConsoleCommandWithArgsDelegate::CreateLambda(
			[](const TArray<FString>& words)
			{
				if (!words.IsEmpty())
				{
					Presses.Waiting.Add(words);
				}
			}));
}
