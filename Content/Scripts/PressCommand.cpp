// Buttons and keys for whoever has no screen.

#include "Blueprint/WidgetTree.h"
#include "Components/Button.h"
#include "Components/EditableText.h"
#include "Components/TextBlock.h"
#include "Engine/Engine.h"
#include "Engine/World.h"
#include "Framework/Application/SlateApplication.h"
#include "HAL/IConsoleManager.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPHUDBase.h"
#include "Interface/QPPopupWidget.h"
#include "Interface/QPPopupWidgetContent.h"
#include "Interface/QPPhotoModeWidget.h"
#include "Logging/LogMacros.h"
#include "Player/QPPlayerController.h"
#include "Tickable.h"

DEFINE_LOG_CATEGORY_STATIC(LogScreen, Log, All);

namespace
{
	const UQPBaseUI* GetScreen()
	{
		const APlayerController* const player = GWorld ? GEngine->GetFirstLocalPlayerController(GWorld) : nullptr;
		const AQPHUDBase* const hud = player ? player->GetHUD<AQPHUDBase>() : nullptr;
		return hud ? hud->GetBaseUI() : nullptr;
	}

	/** What hides the rest: a popup with what it asks, the last window, the camera's, or the screen itself. */
	TArray<const UUserWidget*> GetTop(const UQPBaseUI& screen)
	{
		if (const UQPPopupWidget* const popup = screen.GetPopup())
		{
			return popup->GetContent() ? TArray<const UUserWidget*>{popup->GetContent(), popup}
									   : TArray<const UUserWidget*>{popup};
		}
		const UQPGameUI* const game = Cast<UQPGameUI>(&screen);
		if (game && game->HasActiveInteractWidget())
		{
			return {game->GetInteractWidgetStack().Last()};
		}
		const AQPPlayerController* const player = screen.GetOwningPlayer<AQPPlayerController>();
		if (player && player->GetPhotoModeWidget())
		{
			return {player->GetPhotoModeWidget()};
		}
		return {&screen};
	}

	/** What lies on top comes first. */
	UWidget* FindOnScreen(const UQPBaseUI& screen, const FName& name)
	{
		TArray<const UUserWidget*> layers = GetTop(screen);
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

	/** What somebody would read there, and could press. */
	FString Describe(const UQPBaseUI& screen)
	{
		const TArray<const UUserWidget*> top = GetTop(screen);
		FString name = top.Last()->GetClass()->GetName();
		name.RemoveFromEnd(TEXT("_C"));
		TArray<FString> texts, buttons;
		for (const UUserWidget* const layer : top)
		{
			layer->WidgetTree->ForEachWidget(
				[&](const UWidget* part)
				{
					const UTextBlock* const text = Cast<UTextBlock>(part);
					if (text && text->IsVisible() && !text->GetText().IsEmpty())
					{
						texts.Add(TEXT("\"") + text->GetText().ToString() + TEXT("\""));
					}
					if (part->IsA<UButton>() && part->IsVisible())
					{
						buttons.Add(part->GetName());
					}
				});
		}
		return name + (texts.IsEmpty() ? TEXT("") : TEXT(" says ")) + FString::Join(texts, TEXT(", ")) +
			   (buttons.IsEmpty() ? TEXT(", without buttons") : TEXT(", with the buttons ")) + FString::Join(buttons, TEXT(", "));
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
		const UQPBaseUI* const screen = GetScreen();
		const FString rest = FString::Join(TArray<FString>(words.GetData() + 1, words.Num() - 1), TEXT(" "));
		const UWidget* const button = screen ? FindOnScreen(*screen, FName(*words[0])) : nullptr;
		const FKey key(*words[0]);
		if (button && button->GetCachedWidget())
		{
			if (UEditableText* const line = Cast<UEditableText>(FindOnScreen(*screen, TEXT("Line"))))
			{
				line->SetText(FText::FromString(rest));
			}
			Click(*button);
		}
		else if (key.IsValid())
		{
			for (const TCHAR letter : rest)
			{
				FSlateApplication::Get().ProcessKeyCharEvent(FCharacterEvent(letter));
			}
			FSlateApplication::Get().ProcessKeyDownEvent(FKeyEvent(key, FModifierKeysState()));
			FSlateApplication::Get().ProcessKeyUpEvent(FKeyEvent(key, FModifierKeysState()));
		}
		else
		{
			return false;
		}
		return true;
	}

	/**
	 * As somebody at the screen would: one after the other, and each as soon as its button is there. From the first one on, the log tells
	 * what comes to lie on top of the screen.
	 */
	class FPresses : public FTickableGameObject
	{
	public:
		TStatId GetStatId() const override { RETURN_QUICK_DECLARE_CYCLE_STAT(FPresses, STATGROUP_Tickables); }
		bool IsTickable() const override { return bIsUsed; }
		bool IsTickableWhenPaused() const override { return true; }
		void Tick(float deltaSeconds) override
		{
			if (!Waiting.IsEmpty())
			{
				PressNext(deltaSeconds);
			}
			const UQPBaseUI* const screen = GetScreen();
			const FString top = screen ? Describe(*screen) : FString();
			if (top != Told)
			{
				Told = top;
				UE_CLOG(screen, LogScreen, Display, TEXT("On the screen: %s"), *top);
			}
		}

		/** No words: only tells what is on the screen. */
		void Add(const TArray<FString>& words)
		{
			bIsUsed = true;
			if (words.IsEmpty())
			{
				Told.Reset();
				return;
			}
			Waiting.Add(words);
		}

	private:
		void PressNext(float deltaSeconds)
		{
			constexpr float patience = 5.f;
			WaitTime += deltaSeconds;
			const bool isDone = Press(Waiting[0]);
			UE_CLOG(!isDone && WaitTime > patience, LogScreen, Warning,
				TEXT("There is neither a button nor a key %s. \"Press\" alone tells what is on the screen"), *Waiting[0][0]);
			if (isDone || WaitTime > patience)
			{
				Waiting.RemoveAt(0);
				WaitTime = 0.f;
			}
		}

		TArray<TArray<FString>> Waiting;
		FString Told;
		float WaitTime = 0.f;
		bool bIsUsed = false;
	};

	FPresses Presses;
	const FAutoConsoleCommand PressCommand(TEXT("Press"),
		TEXT("Presses a button of the screen, or a key, by its name. Words behind a button are written into the line beside it "
			 "first, words behind a key are typed first. Without a name it tells what is on the screen."),
		FConsoleCommandWithArgsDelegate::CreateLambda([](const TArray<FString>& words) { Presses.Add(words); }));
}
