// Photo mode: its window, and taking photos.

#include "Blueprint/WidgetBlueprintLibrary.h"
#include "Components/NamedSlot.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Interface/QPPhotoModeWidget.h"
#include "Interface/QPSequencerWidget.h"
#include "Player/QPPlayerController.h"
#include "SampleContent.h"
#include "SampleNewsDisplay.h"

namespace
{
	UQPPhotoModeWidget* FindWindow(const AQPPlayerController* player)
	{
		TArray<UUserWidget*> windows;
		UWidgetBlueprintLibrary::GetAllWidgetsOfClass(
			const_cast<AQPPlayerController*>(player), windows, UQPPhotoModeWidget::StaticClass(), true);
		return windows.IsEmpty() ? nullptr : Cast<UQPPhotoModeWidget>(windows[0]);
	}

	/** Called whenever photo mode is turned on or off. */
	void ToggleWindow(AQPPlayerController* player)
	{
		UQPPhotoModeWidget* window = player->GetPhotoModeWidget();
		if (window && !player->GetIsPhotoMode())
		{
			window->RemoveFromParent();
		}
		else if (!window && player->GetIsPhotoMode())
		{
			window = CreateWidget<UQPPhotoModeWidget>(player, LoadSample<UQPPhotoModeWidget>(TEXT("Interface/Window_Photo")));
			if (window)
			{
				window->AddToPlayerScreen();
			}
		}
	}

	void ToggleInstructions(const AQPPlayerController* player)
	{
		const UQPPhotoModeWidget* const window = player->GetPhotoModeWidget();
		if (UWidget* const instructions = window ? window->GetWidgetFromName(TEXT("Instructions")) : nullptr)
		{
			const bool isHidden = instructions->GetVisibility() == ESlateVisibility::Collapsed;
			instructions->SetVisibility(isHidden ? ESlateVisibility::HitTestInvisible : ESlateVisibility::Collapsed);
		}
	}

	/** Takes a photo, with twice the screen's width and height if the player has chosen large photos. */
	void Take(AQPPlayerController* player)
	{
		const bool isLarge = player->GetHiResPhotoModeEnabled();
		const FString command = player->GetScreenshotPath(isLarge);
		USampleNewsDisplay::Tell(player, isLarge ? TEXT("Took a large photo") : TEXT("Took a photo"));
		player->ConsoleCommand(isLarge ? command.Replace(TEXT("Shot nosuffix"), TEXT("HighResShot 2")) : command);
	}

	UNamedSlot* FindSequencerSlot(const UQPPhotoModeWidget* window)
	{
		return Cast<UNamedSlot>(window->GetWidgetFromName(TEXT("Sequencer")));
	}

	void ToggleSequencer(UQPPhotoModeWidget* window)
	{
		UNamedSlot* const place = FindSequencerSlot(window);
		if (place && place->GetChildrenCount() > 0)
		{
			place->ClearChildren();
		}
		else if (place)
		{
			place->AddChild(CreateWidget<UQPSequencerWidget>(
				window->GetOwningPlayer(), LoadSample<UQPSequencerWidget>(TEXT("Interface/Window_Sequencer"))));
		}
	}

	void ShowSequencer(const AQPPlayerController* player)
	{
		UQPPhotoModeWidget* const window = player->GetPhotoModeWidget();
		const UNamedSlot* const place = window ? FindSequencerSlot(window) : nullptr;
		if (place && place->GetChildrenCount() == 0)
		{
			window->ToggleSequencer();
		}
	}

	const FScriptBodyRegistration Window(TEXT("Photos.ToggleWindow"), MakeScriptBody(&ToggleWindow));
	const FScriptBodyRegistration GetWindow(TEXT("Photos.GetWindow"), MakeScriptBody(&FindWindow));
	const FScriptBodyRegistration Instructions(TEXT("Photos.ToggleInstructions"), MakeScriptBody(&ToggleInstructions));
	const FScriptBodyRegistration Sequencer(TEXT("Photos.ToggleSequencer"), MakeScriptBody(&ToggleSequencer));
	const FScriptBodyRegistration ShownSequencer(TEXT("Photos.ShowSequencer"), MakeScriptBody(&ShowSequencer));
	const FScriptBodyRegistration TakePhoto(TEXT("Photos.Take"), MakeScriptBody(&Take));
	const FScriptBodyRegistration Press(
		TEXT("Photos.Press"), MakeScriptBody(
								  [](const UQPPhotoModeWidget* window)
								  {
									  if (AQPPlayerController* const player = window->GetOwningPlayer<AQPPlayerController>())
									  {
										  player->TakePhoto();
									  }
								  }));
}
