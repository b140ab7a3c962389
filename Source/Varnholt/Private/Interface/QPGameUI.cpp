#include "Interface/QPGameUI.h"

#include "BuildGun/QPFactoryClipboardSettings.h"
#include "Character/QPCharacterPlayer.h"
#include "Engine/World.h"
#include "Interface/QPControllerDragWidget.h"
#include "Interface/QPInteractWidget.h"
#include "Interface/QPPopupWidget.h"
#include "Player/QPPlayerController.h"
#include "Progression/QPOnboardingStep.h"
#include "Progression/QPTutorialIntroManager.h"
#include "TimerManager.h"

void UQPGameUI::NativeConstruct()
{
	Super::NativeConstruct();
	SetupDelegates();
}

void UQPGameUI::SetupDelegates()
{
	UWorld* const world = GetWorld();
	if (!world)
	{
		return;
	}
	if (AQPTutorialIntroManager* const tutorial = AQPTutorialIntroManager::Get(world))
	{
		tutorial->mOnOnboardingStepUpdated.AddUniqueDynamic(this, &UQPGameUI::Native_OnOnboardingStepUpdated);
		Native_OnOnboardingStepUpdated(tutorial->GetCurrentOnboardingStep());
	}
	else
	{
		world->GetTimerManager().SetTimerForNextTick(this, &UQPGameUI::SetupDelegates);
	}
}

void UQPGameUI::NativeTick(const FGeometry& geometry, float deltaTime)
{
	HandlePendingMessages(deltaTime);
	Super::NativeTick(geometry, deltaTime);
}

FReply UQPGameUI::NativeOnPreviewMouseButtonDown(const FGeometry& geometry, const FPointerEvent& event)
{
	Super::NativeOnPreviewMouseButtonDown(geometry, event);
	mOnMouseButtonDown.Broadcast(geometry, event);
	return FReply::Unhandled();
}

void UQPGameUI::ReleaseSlateResources(bool releaseChildren)
{
	Super::ReleaseSlateResources(releaseChildren);
	mUserWidgetPool.ResetPool();
}

AQPCharacterPlayer* UQPGameUI::GetQPCharacter() const
{
	const AQPPlayerController* const player = GetOwningPlayer<AQPPlayerController>();
	return player ? Cast<AQPCharacterPlayer>(player->GetControlledCharacter()) : nullptr;
}

void UQPGameUI::SetPopup(UQPPopupWidget* popup)
{
	UQPPopupWidget* const previous = GetPopup();
	if (popup == previous)
	{
		return;
	}
	Super::SetPopup(popup);
	if (previous)
	{
		NotifyController(previous, false);
	}
	if (popup)
	{
		NotifyController(popup, true);
	}
}

// Windows

void UQPGameUI::AddInteractWidget_Implementation(UQPInteractWidget* widgetToAdd)
{
	if (!widgetToAdd)
	{
		return;
	}
	if (!widgetToAdd->GetSupportsStacking())
	{
		PopAllWidgets();
	}
	mInteractWidgetStack.Add(widgetToAdd);
	NotifyController(widgetToAdd, true);
}

void UQPGameUI::RemoveInteractWidget(UQPInteractWidget* widgetToRemove)
{
	if (widgetToRemove)
	{
		mInteractWidgetStack.Remove(widgetToRemove);
		NotifyController(widgetToRemove, false);
	}
}

void UQPGameUI::NotifyController(UQPInteractWidget* widget, bool wasAdded) const
{
	if (AQPPlayerController* const player = GetOwningPlayer<AQPPlayerController>())
	{
		player->OnInteractWidgetAddedOrRemoved(widget, wasAdded);
	}
}

TArray<UQPInteractWidget*> UQPGameUI::GetInteractWidgetStack() const
{
	TArray<UQPInteractWidget*> widgets;
	widgets.Append(mInteractWidgetStack);
	return widgets;
}

TArray<UQPInteractWidget*> UQPGameUI::GetOpenWidgets() const
{
	TArray<UQPInteractWidget*> widgets = GetInteractWidgetStack();
	if (GetPopup())
	{
		widgets.Add(GetPopup());
	}
	return widgets;
}

bool UQPGameUI::ContainsInteractWidgetOfClass(TSubclassOf<UQPInteractWidget> interactWidgetClass) const
{
	return GetInteractWidgetOfClass(interactWidgetClass) != nullptr;
}

UQPInteractWidget* UQPGameUI::GetInteractWidgetOfClass(TSubclassOf<UQPInteractWidget> interactWidgetClass) const
{
	const TObjectPtr<UQPInteractWidget>* const found =
		interactWidgetClass ? mInteractWidgetStack.FindByPredicate([interactWidgetClass](const UQPInteractWidget* widget)
								  { return widget && widget->IsA(interactWidgetClass); })
							: nullptr;
	return found ? found->Get() : nullptr;
}

UQPInteractWidget* UQPGameUI::FindWidgetByClass(TSubclassOf<UQPInteractWidget> widgetClass) const
{
	return GetInteractWidgetOfClass(widgetClass);
}

void UQPGameUI::GetInteractWidgetsOfInteractObject(
	const UObject* InteractObject, TArray<UQPInteractWidget*>& OutInteractWidgets) const
{
	for (UQPInteractWidget* const widget : mInteractWidgetStack)
	{
		if (widget && widget->mInteractObject == InteractObject)
		{
			OutInteractWidgets.Add(widget);
		}
	}
}

UUserWidget* UQPGameUI::RequestWidget(TSubclassOf<UUserWidget> widgetClass)
{
	return widgetClass ? mUserWidgetPool.GetOrCreateInstance(widgetClass) : nullptr;
}

void UQPGameUI::ReleaseWidget(UUserWidget* widgetToRelease)
{
	mUserWidgetPool.Release(widgetToRelease);
}

// Pause menu

void UQPGameUI::Native_HandlePauseGamePressed()
{
	if (HandlePauseGamePressed())
	{
		return;
	}
	if (!mInteractWidgetStack.IsEmpty())
	{
		mInteractWidgetStack[0]->OnEscapePressed();
		return;
	}
	if (GetPopup())
	{
		GetPopup()->OnEscapePressed();
		return;
	}
	mIsPauseMenuOpen = true;
	OnPauseGame();
	if (APlayerController* const player = GetOwningPlayer())
	{
		player->FlushPressedKeys();
	}
}

void UQPGameUI::ResumeGame()
{
	mIsPauseMenuOpen = false;
	if (APlayerController* const player = GetOwningPlayer())
	{
		player->SetInputMode(FInputModeGameOnly());
		player->SetShowMouseCursor(false);
	}
	OnResumeGame();
}

// Dragging with a gamepad

void UQPGameUI::SetControllerDragWidget(UQPControllerDragWidget* widget)
{
	UQPControllerDragWidget* const previous = Exchange(mControllerDragWidget, widget);
	if (previous == widget)
	{
		return;
	}
	if (previous)
	{
		previous->DragEnded();
		previous->RemoveFromParent();
	}
	if (widget)
	{
		widget->DragStarted();
	}
	mControllerDragWidgetChanged.Broadcast(widget);
}

// Game events

void UQPGameUI::Native_OnFactoryClipboardCopied(UObject* interactObject, UQPFactoryClipboardSettings* settings)
{
	OnFactoryClipboardCopied(interactObject, settings);
	if (!mInteractWidgetStack.IsEmpty())
	{
		mInteractWidgetStack[0]->OnFactoryClipboardCopied(interactObject, settings);
	}
}

void UQPGameUI::Native_OnFactoryClipboardPasted(UObject* interactObject, UQPFactoryClipboardSettings* settings)
{
	OnFactoryClipboardPasted(interactObject, settings);
	if (!mInteractWidgetStack.IsEmpty())
	{
		mInteractWidgetStack[0]->OnFactoryClipboardPasted(interactObject, settings);
	}
}

void UQPGameUI::Native_OnOnboardingStepUpdated(UQPOnboardingStep* currentOnboardingStep)
{
	if (currentOnboardingStep && !currentOnboardingStep->Title.IsEmpty())
	{
		OnOnboardingStepUpdated(currentOnboardingStep);
	}
}
