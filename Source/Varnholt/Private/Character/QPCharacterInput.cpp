#include "Blueprint/UserWidget.h"
#include "BuildGun/QPBuildGun.h"
#include "Character/QPCharacterMovementComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/SceneComponent.h"
#include "Engine/Engine.h"
#include "Engine/GameInstance.h"
#include "Engine/World.h"
#include "Framework/QPGameplayTags.h"
#include "InputActionValue.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPInteractWidget.h"
#include "Player/QPEnhancedInputComponent.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "PlayerKeys.h"
#include "Settings/QPGameUserSettings.h"
#include "Settings/QPUISettings.h"
#include "VarnholtLog.h"

// Input of the player's character. Releases of keys are always handled, because a key would otherwise stay pressed.

TMulticastDelegate<void(AQPCharacterPlayer*, UInputComponent*)> AQPCharacterPlayer::OnPlayerInputInitialized;
TMulticastDelegate<void(AQPCharacterPlayer*)> AQPCharacterPlayer::OnPlayerInputDestroyed;

void AQPCharacterPlayer::SetupPlayerInputComponent(UInputComponent* inputComponent)
{
	check(inputComponent);
	Super::SetupPlayerInputComponent(inputComponent);
	BindActions(EActionsToBind::All);
	if (AQPPlayerController* const controller = GetQPPlayerController())
	{
		controller->mDisabledInputGateChanged.AddUniqueDynamic(this, &AQPCharacterPlayer::OnDisabledInputGateChanged);
	}
	OnPlayerInputInitialized.Broadcast(this, inputComponent);
}

void AQPCharacterPlayer::DestroyPlayerInputComponent()
{
	Super::DestroyPlayerInputComponent();
	mKeys->mBound = EActionsToBind::None;
	OnPlayerInputDestroyed.Broadcast(this);
}

void AQPCharacterPlayer::BindActions(EActionsToBind mask)
{
	UQPEnhancedInputComponent* const input = Cast<UQPEnhancedInputComponent>(InputComponent.Get());
	const EActionsToBind missing = mask & ~mKeys->mBound;
	if (!input || missing == EActionsToBind::None)
	{
		return;
	}
	const FQPGameplayTags::FInputTags& tags = FQPGameplayTags::Input;
	constexpr ETriggerEvent press = ETriggerEvent::Triggered;
	constexpr ETriggerEvent end = ETriggerEvent::Completed;
	const struct
	{
		EActionsToBind Group;
		const FGameplayTag& Tag;
		ETriggerEvent Events;
		void (AQPCharacterPlayer::*Handler)(const FInputActionValue&);
	} actions[] = {
		{EActionsToBind::Movement, tags.PlayerMovement_MoveAxis, press, &AQPCharacterPlayer::Input_MoveAxis},
		{EActionsToBind::Movement, tags.PlayerMovement_Jump, press | end, &AQPCharacterPlayer::Input_Jump},
		{EActionsToBind::Movement, tags.PlayerMovement_Sprint, press | end, &AQPCharacterPlayer::Input_Sprint},
		{EActionsToBind::Movement, tags.PlayerMovement_Crouch, press | end, &AQPCharacterPlayer::Input_Crouch},
		{EActionsToBind::Movement, tags.PlayerMovement_RadialMenuDirectionAxis, press,
			&AQPCharacterPlayer::Input_RadialMenuDirectionAxis},
		{EActionsToBind::Movement, tags.PlayerMovement_RadialMenuDirectionCursor, press,
			&AQPCharacterPlayer::Input_RadialMenuDirectionCursor},
		{EActionsToBind::Camera, tags.PlayerMovement_LookAxis, press, &AQPCharacterPlayer::Input_LookAxis},
		{EActionsToBind::Camera, tags.PlayerMovement_TurnAxis, press, &AQPCharacterPlayer::Input_TurnAxis},
		{EActionsToBind::Actions, tags.PlayerActions.Use, press | end, &AQPCharacterPlayer::Input_Use},
		{EActionsToBind::Actions, tags.Equipment_CycleNext, end, &AQPCharacterPlayer::Input_CycleNextEquipment},
		{EActionsToBind::Actions, tags.Equipment_Cycle, press, &AQPCharacterPlayer::Input_CycleEquipmentAxis},
		{EActionsToBind::Actions, tags.Equipment_Holster, press, &AQPCharacterPlayer::Input_Holster},
		{EActionsToBind::Actions, tags.PlayerActions.ToggleInventory, press, &AQPCharacterPlayer::Input_ToggleInventory},
		{EActionsToBind::Actions, tags.PlayerActions.ToggleCodex, press, &AQPCharacterPlayer::Input_ToggleCodex},
		{EActionsToBind::Actions, tags.PlayerActions.ToggleQuickSearch, press, &AQPCharacterPlayer::Input_ToggleQuickSearch},
		{EActionsToBind::Actions, tags.PlayerActions.ToggleFlashlight, press, &AQPCharacterPlayer::Input_ToggleFlashlight},
		{EActionsToBind::Actions, tags.PlayerActions.BuildGun_Build, end, &AQPCharacterPlayer::Input_ToggleBuildGunBuild},
		{EActionsToBind::Actions, tags.PlayerActions.BuildGun_Dismantle, end, &AQPCharacterPlayer::Input_ToggleBuildGunDismantle},
		{EActionsToBind::Actions, tags.PlayerActions.BuildGun_Paint, end, &AQPCharacterPlayer::Input_ToggleBuildGunPaint},
		{EActionsToBind::Actions, tags.PlayerActions.SecondaryFire, press, &AQPCharacterPlayer::Input_CloseBuildGunMenu},
		{EActionsToBind::Actions, tags.PlayerActions.SampleBuilding, press, &AQPCharacterPlayer::Input_SampleBuilding},
		{EActionsToBind::Actions, tags.PlayerActions.EmoteWheel, press | end, &AQPCharacterPlayer::Input_EmoteWheel},
		{EActionsToBind::Cheats, tags.Cheats_ToggleFly, press, &AQPCharacterPlayer::Input_ToggleFly},
	};
	for (const auto& action : actions)
	{
		for (const ETriggerEvent event : {press, end})
		{
			if (EnumHasAnyFlags(missing, action.Group) && EnumHasAnyFlags(action.Events, event))
			{
				input->BindActionByTag(action.Tag, event, this, action.Handler);
			}
		}
	}
	mKeys->mBound |= missing;
}

void AQPCharacterPlayer::UnbindActions()
{
	if (InputComponent)
	{
		InputComponent->ClearBindingsForObject(this);
	}
	mKeys->mBound = EActionsToBind::None;
}

void AQPCharacterPlayer::SetMappingContextEnabled(EPlayerMappingContextCategory categories, bool enabled)
{
	for (const FPlayerMappingContext& entry : mMappingContexts)
	{
		if (EnumHasAnyFlags(entry.ContextCategory & ~EPlayerMappingContextCategory::Cheats, categories))
		{
			SetMappingContextBound(entry.MappingContext, enabled, entry.Priority);
		}
	}
}

void AQPCharacterPlayer::SetMappingContextBound(UInputMappingContext* context, bool bind, int32 priority)
{
	// Uses the local player, because the character may have just lost its controller.
	const UGameInstance* const game = GetGameInstance();
	AQPPlayerController* const player = game ? Cast<AQPPlayerController>(game->GetFirstLocalPlayerController()) : nullptr;
	if (player)
	{
		player->SetMappingContextBound(context, bind, priority);
	}
}

void AQPCharacterPlayer::FKeys::Update(bool isLocallyPossessed)
{
	using ECategory = EPlayerMappingContextCategory;
	if (!isLocallyPossessed)
	{
		// The player no longer controls the character, so the character will not be notified when the menu closes.
		mMenu = nullptr;
		CloseEmoteWheel();
	}
	mPlayer.SetMappingContextEnabled(ECategory::Movement | ECategory::Interface, isLocallyPossessed);
	UpdateForbidden();
	mPlayer.SetMappingContextEnabled(ECategory::GamepadDefault, isLocallyPossessed && !mMenu.IsValid());
}

bool AQPCharacterPlayer::HasOpenWidget(TFunctionRef<bool(const UQPInteractWidget&)> condition) const
{
	const AQPPlayerController* const player = GetQPPlayerController();
	const UQPGameUI* const screen = player ? player->GetGameUI() : nullptr;
	return screen && screen->GetOpenWidgets().ContainsByPredicate(
						 [&condition](const UQPInteractWidget* open) { return IsValid(open) && condition(*open); });
}

void AQPCharacterPlayer::FKeys::UpdateForbidden()
{
	const AQPPlayerController* const player = mPlayer.GetQPPlayerController();
	const bool isPlaying = mPlayer.IsLocallyPossessed() && !(player && player->GetIsPhotoMode());
	const auto isForbidden = [this](bool UQPInteractWidget::*forbids)
	{ return mPlayer.HasOpenWidget([forbids](const UQPInteractWidget& open) { return open.*forbids; }); };
	mPlayer.SetMappingContextEnabled(
		EPlayerMappingContextCategory::Actions, isPlaying && !isForbidden(&UQPInteractWidget::mDisablePlayerActions));
	mPlayer.SetMappingContextEnabled(EPlayerMappingContextCategory::EquipmentHandling,
		isPlaying && !isForbidden(&UQPInteractWidget::mDisablePlayerEquipmentManagement));
}

void AQPCharacterPlayer::SetMenuActive(bool isActive, UUserWidget* menuWidget)
{
	// Number of frames for which the key that closed a menu cannot open another menu.
	constexpr int32 framesAfterMenu = 30;
	if (isActive)
	{
		mKeys->mMenu = menuWidget;
		mKeys->mFramesAfterMenu = 0;
	}
	else if (mKeys->mMenu == menuWidget)
	{
		mKeys->mMenu = nullptr;
		mKeys->mFramesAfterMenu = framesAfterMenu;
	}
	SetMappingContextEnabled(EPlayerMappingContextCategory::GamepadDefault, IsLocallyPossessed() && !mKeys->mMenu.IsValid());
	mOnActiveMenuUpdated.Broadcast(mKeys->mMenu.IsValid());
}

bool AQPCharacterPlayer::HasJustClosedMenu() const
{
	return mKeys->mFramesAfterMenu > 0;
}

void AQPCharacterPlayer::OnInteractWidgetAddedOrRemoved(UQPInteractWidget* widget, bool added)
{
	for (AQPEquipment* const equipment : mActiveEquipments)
	{
		if (IsValid(equipment) && widget)
		{
			equipment->OnInteractWidgetAddedOrRemoved(widget, added);
		}
	}
	mKeys->UpdateForbidden();
}

void AQPCharacterPlayer::OnPhotoModeToggled(bool enabled)
{
	mKeys->UpdateForbidden();
	Server_SetEquipmentHolstered(enabled);
	if (!enabled)
	{
		Photo_SetAdvancedPhotoMode(false);
	}
}

void AQPCharacterPlayer::OnDisabledInputGateChanged_Implementation(FDisabledInputGate newGate)
{
	if ((newGate.mBuildGun || newGate.mDismantle || newGate.mHotbar) && IsValid(mBuildGun) && mBuildGun->IsEquipped())
	{
		Server_ClearOverrideEquipment(mBuildGun);
	}
}

void AQPCharacterPlayer::Input_MoveAxis(const FInputActionValue& actionValue)
{
	const FVector2D value = actionValue.Get<FVector2D>();
	const USceneComponent* const root = GetRootComponent();
	const bool isInTube = GetCharacterMovement()->CustomMovementMode == uint8(ECustomMovementMode::CMM_PipeHyper);
	AddMovementInput(isInTube ? GetControlRotation().Vector() : root->GetForwardVector(), float(value.X));
	AddMovementInput(root->GetRightVector(), float(value.Y));
}

void AQPCharacterPlayer::Input_Jump(const FInputActionValue& actionValue)
{
	const bool isPressed = actionValue.IsNonZero();
	UQPCharacterMovementComponent* const movement = GetQPMovementComponent();
	if ((isPressed && IsMoveInputIgnored()) || movement->IsPressingJump() == isPressed)
	{
		return;
	}
	movement->SetIsPressingJump(isPressed);
	if (!isPressed)
	{
		StopJumping();
		return;
	}
	const double now = GetWorld()->GetTimeSeconds();
	if (now - mKeys->mLastJumpPress <= mFlyToggleTime)
	{
		Cheat_ToggleFly();
	}
	mKeys->mLastJumpPress = now;
	Jump();
}

void AQPCharacterPlayer::Input_Sprint(const FInputActionValue& actionValue)
{
	const bool isPressed = actionValue.IsNonZero();
	UQPCharacterMovementComponent* const movement = GetQPMovementComponent();
	const UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings();
	const bool autoRelease = settings && settings->GetBoolOptionValue(TEXT("QP.AutoReleaseSprint"));
	if (!settings || settings->GetBoolOptionValue(TEXT("QP.HoldToSprint")))
	{
		movement->SetWantsToSprintAndHoldSprint(isPressed, true, autoRelease);
	}
	else if (isPressed)
	{
		movement->ToggleWantsToSprintAndSetAutoRelease(false, autoRelease);
	}
}

void AQPCharacterPlayer::Input_Crouch(const FInputActionValue& actionValue)
{
	if (!actionValue.IsNonZero())
	{
		UnCrouch();
		return;
	}
	const AQPPlayerController* const controller = GetQPPlayerController();
	if (!IsMoveInputIgnored() && !(controller && controller->GetDisabledInputGate().mCrouch))
	{
		Crouch();
	}
}

void AQPCharacterPlayer::Input_LookAxis(const FInputActionValue& actionValue)
{
	const AQPPlayerController* const player = GetQPPlayerController();
	const FVector2D value = actionValue.Get<FVector2D>() * (player ? player->GetLookInputFadeFactor() : 1.f);
	AddControllerYawInput(float(value.X));
	AddControllerPitchInput(float(-value.Y));
}

void AQPCharacterPlayer::Input_TurnAxis(const FInputActionValue& actionValue)
{
	const FVector2D value = actionValue.Get<FVector2D>();
	TurnAtRate(float(value.X));
	LookUpAtRate(float(value.Y));
}

void AQPCharacterPlayer::TurnAtRate(float rate)
{
	AddControllerYawInput(rate * mBaseTurnRate * GetWorld()->GetDeltaSeconds());
}

void AQPCharacterPlayer::LookUpAtRate(float rate)
{
	AddControllerPitchInput(rate * mBaseLookUpRate * GetWorld()->GetDeltaSeconds());
}

void AQPCharacterPlayer::AddControllerPitchInput(float value)
{
	const UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings();
	Super::AddControllerPitchInput(settings && settings->GetBoolOptionValue(TEXT("QP.InvertLook")) ? -value : value);
}

/** Returns the direction of the stick, or zero if the stick has hardly moved. */
static FVector2D GetMenuDirection(const FVector2D& value)
{
	return value.SizeSquared() > 1e-8 ? value.GetSafeNormal() : FVector2D::ZeroVector;
}

FVector2D AQPCharacterPlayer::GetRadialMenuDirection() const
{
	return mKeys->mRadialMenuDirection;
}

void AQPCharacterPlayer::Input_RadialMenuDirectionAxis(const FInputActionValue& actionValue)
{
	const FVector2D value = actionValue.Get<FVector2D>();
	mKeys->mRadialMenuDirection = GetMenuDirection(FVector2D(value.X, -value.Y));
}

void AQPCharacterPlayer::Input_RadialMenuDirectionCursor(const FInputActionValue& actionValue)
{
	GEngine->AddOnScreenDebugMessage(-1, 0.5f, FColor::Yellow, TEXT("Input_RadialMenuDirectionCursor"));
	const FVector2D value = actionValue.Get<FVector2D>();
	mKeys->mRadialMenuDirection = GetMenuDirection(mKeys->mRadialMenuDirection + FVector2D(value.X, -value.Y) * 0.1);
}

void AQPCharacterPlayer::Input_Use(const FInputActionValue& actionValue)
{
	if (!CanInteractWithEnvironment())
	{
		return;
	}
	if (actionValue.IsNonZero())
	{
		if (!HasAuthority())
		{
			Server_OnUse();
		}
		OnUse();
	}
	else
	{
		if (!HasAuthority())
		{
			Server_OnUseReleased();
		}
		OnUseStop();
	}
}

FText AQPCharacterPlayer::GetUseKeyName() const
{
	const AQPPlayerController* const controller = GetQPPlayerController();
	return controller ? controller->GetKeyNameForUseAction() : FText::FromString(TEXT("N/A"));
}

/** Selects the next or the previous equipment. The option QP.EquipmentSwapDirection decides which of them `up` stands for. */
void AQPCharacterPlayer::FKeys::CycleEquipment(bool up)
{
	const UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings();
	const bool isForward = settings && settings->GetIntOptionValue(TEXT("QP.EquipmentSwapDirection")) == 1;
	const int32 direction = up == isForward ? 1 : -1;
	mPlayer.HasAuthority() ? mPlayer.DoCycleEquipment(direction) : mPlayer.Server_CycleHandEquipmentPressed(direction);
}

void AQPCharacterPlayer::Input_CycleNextEquipment(const FInputActionValue&)
{
	mKeys->CycleEquipment(true);
}

void AQPCharacterPlayer::Input_CycleEquipmentAxis(const FInputActionValue& actionValue)
{
	if (const float value = actionValue.Get<float>(); value != 0.f)
	{
		mKeys->CycleEquipment(value > 0.f);
	}
}

void AQPCharacterPlayer::Input_Holster(const FInputActionValue& actionValue)
{
	if (actionValue.IsNonZero())
	{
		ToggleEquipment();
	}
}

void AQPCharacterPlayer::Input_ToggleInventory(const FInputActionValue& actionValue)
{
	if (actionValue.IsNonZero())
	{
		NotifyOnToggleInventory();
	}
}

void AQPCharacterPlayer::Input_ToggleCodex(const FInputActionValue& actionValue)
{
	if (actionValue.IsNonZero())
	{
		NotifyOnToggleCodex();
	}
}

void AQPCharacterPlayer::Input_ToggleQuickSearch(const FInputActionValue& actionValue)
{
	if (actionValue.IsNonZero())
	{
		NotifyOnToggleQuickSearch();
	}
}

void AQPCharacterPlayer::Input_ToggleFlashlight(const FInputActionValue& actionValue)
{
	if (actionValue.IsNonZero())
	{
		HandleFlashlightToggle();
	}
}

void AQPCharacterPlayer::Input_EmoteWheel(const FInputActionValue& actionValue)
{
	if (!actionValue.IsNonZero())
	{
		mKeys->CloseEmoteWheel();
		return;
	}
	AQPPlayerController* const player = GetQPPlayerController();
	if (mEmoteMenuWidget || !player || player->GetDisabledInputGate().mEmote || IsBuildGunEquipped())
	{
		return;
	}
	UClass* const type = UQPUISettings::Get()->mEmoteMenuWidget.LoadSynchronous();
	if (!type)
	{
		UE_LOG(LogGame, Error, TEXT("EmoteWheelPressed: No emote menu widget sleected in QPUISettings"));
		return;
	}
	UQPGameUI* const gameUI = player->GetGameUI();
	mEmoteMenuWidget = gameUI ? CreateWidget<UQPInteractWidget>(player, type, TEXT("EmoteMenuWidget")) : nullptr;
	if (mEmoteMenuWidget)
	{
		gameUI->PushWidget(mEmoteMenuWidget);
	}
}

void AQPCharacterPlayer::FKeys::CloseEmoteWheel()
{
	UQPInteractWidget* const wheel = Exchange(mPlayer.mEmoteMenuWidget, nullptr);
	// Uses the owner of the widget, because the player may have stopped controlling the character already.
	const AQPPlayerController* const player = wheel ? wheel->GetOwningPlayer<AQPPlayerController>() : nullptr;
	if (UQPGameUI* const gameUI = player ? player->GetGameUI() : nullptr)
	{
		gameUI->PopWidget(wheel);
	}
}

void AQPCharacterPlayer::ClipboardCopy()
{
	if (AQPPlayerState* const player = GetControllingPlayerState())
	{
		player->CopyFactoryClipboard(GetBestUsableActor());
	}
}

void AQPCharacterPlayer::ClipboardPaste()
{
	if (AQPPlayerState* const player = GetControllingPlayerState())
	{
		player->PasteFactoryClipboard(GetBestUsableActor());
	}
}

void AQPCharacterPlayer::Input_ToggleFly(const FInputActionValue& actionValue)
{
	if (actionValue.IsNonZero())
	{
		Cheat_ToggleFly();
	}
}
