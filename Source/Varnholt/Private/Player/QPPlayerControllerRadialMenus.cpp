#include "BuildGun/QPBuildGun.h"
#include "Character/QPCharacterPlayer.h"
#include "Engine/LocalPlayer.h"
#include "EnhancedInputSubsystems.h"
#include "HAL/IConsoleManager.h"
#include "InputAction.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPInteractWidget.h"
#include "Player/QPPlayerController.h"

// Radial menus. They stay open while their key is held, or until the player has chosen.

namespace
{
	TAutoConsoleVariable<float> LookInputActivationDelay(TEXT("RadialMenu.LookInputActivationDelay"), 0.35f,
		TEXT("The time in seconds between closing the radial menus (HandheldSelectionRadial & HotbarRadial) and re-activation of "
			 "the look input"));

	/** Returns false for drivers and dead players, who cannot take anything into their hands. */
	bool HasFreeBody(const AQPPlayerController& player)
	{
		const AQPCharacterPlayer* const character = player.GetPawn<AQPCharacterPlayer>();
		return character && character->IsAliveAndWell();
	}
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

bool AQPPlayerController::OnRadialMenuWidgetCreate(
	TSubclassOf<UQPInteractWidget> widgetClass, UInputMappingContext* context, bool shouldHolsterBuildGun)
{
	UQPGameUI* const gameUI = GetGameUI();
	UQPInteractWidget* const widget = gameUI && widgetClass && !gameUI->ContainsInteractWidgetOfClass(widgetClass)
										  ? CreateWidget<UQPInteractWidget>(this, widgetClass.Get())
										  : nullptr;
	if (!widget)
	{
		return false;
	}
	AQPCharacterPlayer* const character = GetPawn<AQPCharacterPlayer>();
	if (shouldHolsterBuildGun && character)
	{
		character->UnequipBuildGun();
	}
	// Closes the current radial menu, because only one can be open. PushWidget may refuse the new one.
	gameUI->PopWidget(mRadialMenu);
	gameUI->PushWidget(widget);
	if (gameUI->GetInteractWidgetOfClass(widgetClass) != widget)
	{
		return false;
	}
	mRadialMenu = widget;
	mRadialMenuContext = context;
	SetMappingContextImmediately(context, true);
	SetIgnoreLookInput(true);
	return true;
}

void AQPPlayerController::OnRadialMenuClosed()
{
	SetMappingContextImmediately(mRadialMenuContext, false);
	SetIgnoreLookInput(false);
	if (!Exchange(mRadialMenu, nullptr)->IsA(mShortcutRadialMenuWidgetClass))
	{
		return;
	}
	SetIgnoreMoveInput(false);
	if (AQPCharacterPlayer* const character = GetPawn<AQPCharacterPlayer>())
	{
		character->EquipBuildGunAndGoToMenuState();
	}
}

void AQPPlayerController::OnRadialMenuWidgetDestroy(
	TSubclassOf<UQPInteractWidget> widgetClass, const FInputActionInstance& actionInstance)
{
	constexpr float leastHold = 0.2f;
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

void AQPPlayerController::CreateShortcutRadialMenu()
{
	if (!OnRadialMenuWidgetCreate(mShortcutRadialMenuWidgetClass, mMappingContextShortcutRadialMenu, false))
	{
		return;
	}
	SetIgnoreMoveInput(true);
	const AQPCharacterPlayer* const character = GetPawn<AQPCharacterPlayer>();
	if (AQPBuildGun* const buildGun = character ? character->GetBuildGun() : nullptr)
	{
		buildGun->GotoNoneState();
	}
}

void AQPPlayerController::DestroyShortcutRadialMenu()
{
	if (UQPGameUI* const gameUI = GetGameUI())
	{
		gameUI->PopWidget(gameUI->GetInteractWidgetOfClass(mShortcutRadialMenuWidgetClass));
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

void AQPPlayerController::Input_HandheldRadialMenu_Started(const FInputActionInstance& actionInstance)
{
	// In photo mode, players cannot take anything into their hands.
	if (actionInstance.GetValue().IsNonZero() && !mIsPhotoMode && HasFreeBody(*this))
	{
		OnRadialMenuWidgetCreate(mHandheldRadialMenuWidgetClass, mMappingContextHandheldRadialMenu, true);
	}
}

void AQPPlayerController::Input_HandheldRadialMenu_Completed(const FInputActionInstance& actionInstance)
{
	OnRadialMenuWidgetDestroy(mHandheldRadialMenuWidgetClass, actionInstance);
}

void AQPPlayerController::Input_HotbarRadialMenu_Started(const FInputActionInstance& actionInstance)
{
	if (actionInstance.GetValue().IsNonZero() && !GetDisabledInputGate().mHotbar && HasFreeBody(*this))
	{
		OnRadialMenuWidgetCreate(mHotbarRadialMenuWidgetClass, mMappingContextHotbarRadialMenu, false);
	}
}

void AQPPlayerController::Input_HotbarRadialMenu_Completed(const FInputActionInstance& actionInstance)
{
	OnRadialMenuWidgetDestroy(mHotbarRadialMenuWidgetClass, actionInstance);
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
