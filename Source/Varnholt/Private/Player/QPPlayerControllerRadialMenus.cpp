#include "Character/QPCharacterPlayer.h"
#include "Engine/LocalPlayer.h"
#include "EnhancedInputSubsystems.h"
#include "HAL/IConsoleManager.h"
#include "InputAction.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPInteractWidget.h"
#include "Player/QPPlayerController.h"

// Round menus: open as long as their key is held.

namespace
{
	TAutoConsoleVariable<float> LookInputActivationDelay(TEXT("RadialMenu.LookInputActivationDelay"), 0.35f,
		TEXT("The time in seconds between closing the radial menus (HandheldSelectionRadial & HotbarRadial) and re-activation of "
			 "the look input"));
}

void AQPPlayerController::SetMappingContextImmediately(UInputMappingContext* context, bool isAdded)
{
	UEnhancedInputLocalPlayerSubsystem* const input =
		ULocalPlayer::GetSubsystem<UEnhancedInputLocalPlayerSubsystem>(GetLocalPlayer());
	if (!IsValid(context) || !input || input->HasMappingContext(context) == isAdded)
	{
		return;
	}
	FModifyContextOptions options;
	options.bForceImmediately = true;
	isAdded ? input->AddMappingContext(context, ModePriority, options) : input->RemoveMappingContext(context, options);
}

void AQPPlayerController::OnRadialMenuWidgetCreate(
	TSubclassOf<UQPInteractWidget> widgetClass, UInputMappingContext* context, bool shouldHolsterBuildGun)
{
	UQPGameUI* const gameUI = GetGameUI();
	UQPInteractWidget* const widget = gameUI && widgetClass && !gameUI->ContainsInteractWidgetOfClass(widgetClass)
										  ? CreateWidget<UQPInteractWidget>(this, widgetClass.Get())
										  : nullptr;
	if (!widget)
	{
		return;
	}
	AQPCharacterPlayer* const character = GetPawn<AQPCharacterPlayer>();
	if (shouldHolsterBuildGun && character && character->IsBuildGunEquipped())
	{
		character->ToggleBuildGun();
	}
	SetMappingContextImmediately(context, true);
	gameUI->PushWidget(widget);
	if (!Exchange(mIsLookHeldByRadialMenu, true))
	{
		SetIgnoreLookInput(true);
	}
}

void AQPPlayerController::OnRadialMenuWidgetDestroy(
	TSubclassOf<UQPInteractWidget> widgetClass, UInputMappingContext* context, const FInputActionInstance& actionInstance)
{
	constexpr float leastHold = 0.2f;
	SetMappingContextImmediately(context, false);
	// Also when something else has closed the menu meanwhile.
	if (Exchange(mIsLookHeldByRadialMenu, false))
	{
		SetIgnoreLookInput(false);
	}
	UQPGameUI* const gameUI = GetGameUI();
	UQPInteractWidget* const widget = gameUI ? gameUI->GetInteractWidgetOfClass(widgetClass) : nullptr;
	if (!widget)
	{
		return;
	}
	gameUI->PopWidget(widget);
	if (actionInstance.GetElapsedTime() >= leastHold)
	{
		mLookInputDelayTimer = GetLookInputDelayTime();
	}
}

void AQPPlayerController::UpdateHotbarRadialMenuPage()
{
	const UQPGameUI* const gameUI = GetGameUI();
	for (const TSubclassOf<UQPInteractWidget>& type : {mHotbarRadialMenuWidgetClass, mShortcutRadialMenuWidgetClass})
	{
		if (UQPInteractWidget* const widget = gameUI ? gameUI->GetInteractWidgetOfClass(type) : nullptr)
		{
			widget->ClearRadialMenuSelection();
			widget->RefreshRadialMenuItems();
		}
	}
}

// Looking around, after the hand has pointed at a menu.

float AQPPlayerController::GetLookInputDelayTime() const
{
	return LookInputActivationDelay.GetValueOnGameThread();
}

float AQPPlayerController::GetLookInputFadeFactor() const
{
	if (mLookInputDelayTimer <= 0.f)
	{
		return 1.f;
	}
	const float left = mLookInputDelayTimer / GetLookInputDelayTime();
	return left > 0.5f ? 0.f : FMath::Square(1.f - 2.f * left);
}

// Keys.

void AQPPlayerController::Input_HandheldRadialMenu_Started(const FInputActionInstance& actionInstance)
{
	if (actionInstance.GetValue().IsNonZero())
	{
		OnRadialMenuWidgetCreate(mHandheldRadialMenuWidgetClass, mMappingContextHandheldRadialMenu, true);
	}
}

void AQPPlayerController::Input_HandheldRadialMenu_Completed(const FInputActionInstance& actionInstance)
{
	OnRadialMenuWidgetDestroy(mHandheldRadialMenuWidgetClass, mMappingContextHandheldRadialMenu, actionInstance);
}

void AQPPlayerController::Input_HotbarRadialMenu_Started(const FInputActionInstance& actionInstance)
{
	if (actionInstance.GetValue().IsNonZero() && !GetDisabledInputGate().mHotbar)
	{
		OnRadialMenuWidgetCreate(mHotbarRadialMenuWidgetClass, mMappingContextHotbarRadialMenu, false);
	}
}

void AQPPlayerController::Input_HotbarRadialMenu_Completed(const FInputActionInstance& actionInstance)
{
	OnRadialMenuWidgetDestroy(mHotbarRadialMenuWidgetClass, mMappingContextHotbarRadialMenu, actionInstance);
}

void AQPPlayerController::Input_HotbarRadialMenuPageDown(const FInputActionInstance& actionInstance)
{
	if (actionInstance.GetValue().IsNonZero())
	{
		CycleToPreviousHotbar();
		UpdateHotbarRadialMenuPage();
	}
}

void AQPPlayerController::Input_HotbarRadialMenuPageUp(const FInputActionInstance& actionInstance)
{
	if (actionInstance.GetValue().IsNonZero())
	{
		CycleToNextHotbar();
		UpdateHotbarRadialMenuPage();
	}
}
