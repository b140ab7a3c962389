#include "Interface/QPPhotoModeWidget.h"

#include "Blueprint/WidgetBlueprintLibrary.h"
#include "Framework/QPGameplayTags.h"
#include "InputActionValue.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPPhotoModeManager.h"
#include "Player/QPEnhancedInputComponent.h"
#include "Player/QPPlayerController.h"

UQPPhotoModeWidget::UQPPhotoModeWidget()
{
	// Lets the widget get the key focus back after a click outside of all widgets.
	bIsFocusable = true;
}

void UQPPhotoModeWidget::NativeConstruct()
{
	Super::NativeConstruct();
	RegisterInputComponent();
	UQPEnhancedInputComponent* const input = Cast<UQPEnhancedInputComponent>(InputComponent.Get());
	if (!input)
	{
		return;
	}
	const FQPGameplayTags::FInputTags& tags = FQPGameplayTags::Input;
	const auto bind = [this, input](const FGameplayTag& tag, void (UQPPhotoModeWidget::*handler)(const FInputActionValue&))
	{ input->BindActionByTag(tag, ETriggerEvent::Triggered, this, handler); };
	bind(tags.PhotoMode_ToggleAdvancedPhotoMode, &UQPPhotoModeWidget::Input_ToggleAdvancedPhotoMode);
	bind(tags.PhotoMode_TogglePhotoModeDebug, &UQPPhotoModeWidget::Input_TogglePhotoModeDebug);
	bind(tags.PhotoMode_ToggleSequencer, &UQPPhotoModeWidget::Input_ToggleSequencer);
	bind(tags.PhotoMode_ToggleMouseControl, &UQPPhotoModeWidget::Input_ToggleMouseControl);
	bind(tags.PhotoMode_TakePhoto, &UQPPhotoModeWidget::Input_TakePhoto);
}

/** Returns the windows that are open behind photo mode, the topmost one last. */
static TArray<UQPInteractWidget*> FindOpenWindows(const UQPPhotoModeWidget& photoMode)
{
	const AQPPlayerController* const player = photoMode.GetOwningPlayer<AQPPlayerController>();
	const UQPGameUI* const screen = player ? player->GetGameUI() : nullptr;
	return screen ? screen->GetOpenWidgets() : TArray<UQPInteractWidget*>();
}

void UQPPhotoModeWidget::NativeDestruct()
{
	const APlayerController* const player = GetOwningPlayer();
	const TArray<UQPInteractWidget*> windows = FindOpenWindows(*this);
	if (!windows.IsEmpty())
	{
		// Gives the input back to the window that is open behind photo mode.
		windows.Last()->SetInputMode();
	}
	else if (mUseMouse && player && player->ShouldShowMouseCursor())
	{
		ToggleMouseControl();
	}
	Super::NativeDestruct();
}

void UQPPhotoModeWidget::ToggleAdvancedPhotoMode()
{
	if (AQPPhotoModeManager* const manager = AQPPhotoModeManager::Get(this))
	{
		manager->ToggleAdvancedPhotoMode();
	}
}

void UQPPhotoModeWidget::TogglePhotoModeDebug()
{
	if (AQPPhotoModeManager* const manager = AQPPhotoModeManager::Get(this))
	{
		manager->Debug_ToggleDebug();
	}
}

void UQPPhotoModeWidget::ToggleMouseControl()
{
	APlayerController* const player = GetOwningPlayer();
	if (!player)
	{
		return;
	}
	mUseMouse = !player->ShouldShowMouseCursor();
	UpdateIgnoreLookInput();
	for (UQPInteractWidget* const window : FindOpenWindows(*this))
	{
		// Otherwise, the window would keep the mouse from turning the view.
		const TGuardValue<bool> useMouse(window->mUseMouse, mUseMouse);
		window->UpdateIgnoreLookInput();
	}
	player->SetShowMouseCursor(mUseMouse);
	if (mUseMouse)
	{
		UWidgetBlueprintLibrary::SetInputMode_GameAndUIEx(player, this, EMouseLockMode::DoNotLock, true, false);
	}
	else
	{
		UWidgetBlueprintLibrary::SetInputMode_GameOnly(player, false);
	}
}

// Input handlers. They are also called when a key is released, but do nothing then.

void UQPPhotoModeWidget::Input_TakePhoto(const FInputActionValue& actionValue)
{
	if (actionValue.IsNonZero())
	{
		TakePhoto();
	}
}

void UQPPhotoModeWidget::Input_ToggleSequencer(const FInputActionValue& actionValue)
{
	if (actionValue.IsNonZero())
	{
		ToggleSequencer();
	}
}

void UQPPhotoModeWidget::Input_ToggleAdvancedPhotoMode(const FInputActionValue& actionValue)
{
	if (actionValue.IsNonZero())
	{
		ToggleAdvancedPhotoMode();
	}
}

void UQPPhotoModeWidget::Input_ToggleMouseControl(const FInputActionValue& actionValue)
{
	if (actionValue.IsNonZero())
	{
		ToggleMouseControl();
	}
}

void UQPPhotoModeWidget::Input_TogglePhotoModeDebug(const FInputActionValue& actionValue)
{
	if (actionValue.IsNonZero())
	{
		TogglePhotoModeDebug();
	}
}
