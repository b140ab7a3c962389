#include "Blueprint/WidgetBlueprintLibrary.h"

#include "Engine/Engine.h"
#include "GameFramework/PlayerController.h"
#include "UObject/ObjectIterator.h"

void UWidgetBlueprintLibrary::GetAllWidgetsOfClass(
	UObject* WorldContextObject, TArray<UUserWidget*>& FoundWidgets, TSubclassOf<UUserWidget> WidgetClass, bool TopLevelOnly)
{
	FoundWidgets.Reset();
	const UWorld* const world = GEngine->GetWorldFromContextObject(WorldContextObject, EGetWorldErrorMode::LogAndReturnNull);
	if (!world || !WidgetClass)
	{
		return;
	}
	for (TObjectIterator<UUserWidget> widget; widget; ++widget)
	{
		if (widget->IsA(WidgetClass) && widget->GetWorld() == world && (!TopLevelOnly || widget->IsInViewport()))
		{
			FoundWidgets.Add(*widget);
		}
	}
	FoundWidgets.Sort([](const UUserWidget& a, const UUserWidget& b) { return a.GetCreationNumber() < b.GetCreationNumber(); });
}

namespace
{
	TSharedPtr<SWidget> GetSlateWidget(UWidget* widget)
	{
		return widget ? TSharedPtr<SWidget>(widget->TakeWidget()) : nullptr;
	}

	void Apply(APlayerController* playerController, FInputModeDataBase& mode, bool flushInput)
	{
		if (playerController)
		{
			mode.FlushInput = flushInput;
			playerController->SetInputMode(mode);
		}
	}
}

void UWidgetBlueprintLibrary::SetInputMode_GameAndUIEx(APlayerController* playerController, UWidget* widgetToFocus,
	EMouseLockMode mouseLockMode, bool hideCursorDuringCapture, bool flushInput)
{
	FInputModeGameAndUI mode;
	mode.SetWidgetToFocus(GetSlateWidget(widgetToFocus))
		.SetLockMouseToViewportBehavior(mouseLockMode)
		.SetHideCursorDuringCapture(hideCursorDuringCapture);
	Apply(playerController, mode, flushInput);
}

void UWidgetBlueprintLibrary::SetInputMode_GameOnly(APlayerController* playerController, bool flushInput)
{
	FInputModeGameOnly mode;
	Apply(playerController, mode, flushInput);
}
