#include "Character/QPCharacterPlayer.h"
#include "EnhancedInputSubsystems.h"
#include "Framework/QPGameplayTags.h"
#include "Framework/QPLocalPlayer.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPHUD.h"
#include "Interface/QPInteractWidget.h"
#include "Player/QPEnhancedInputComponent.h"
#include "Player/QPInputLibrary.h"
#include "Player/QPInputMappingContext.h"
#include "Player/QPPlayerController.h"
#include "Progression/QPOnboardingStep.h"
#include "Progression/QPTutorialIntroManager.h"
#include "Settings/QPGameUserSettings.h"
#include "Settings/QPOptionsSettings.h"
#include "TimerManager.h"
#include "UserSettings/EnhancedInputUserSettings.h"
#include "VarnholtLog.h"

void AQPPlayerController::SetupInputComponent()
{
	Super::SetupInputComponent();
	check(InputComponent);
	SetMappingContextBound(mMappingContextChords, true, TNumericLimits<int32>::Max());
	SetMappingContextBound(mMappingContext, true, GetMappingContextPriority());
	SetMappingContextBound(mMappingContextMapMarkerMode, true, GetMappingContextPriority());
	if (UEnhancedInputLocalPlayerSubsystem* const actions =
			ULocalPlayer::GetSubsystem<UEnhancedInputLocalPlayerSubsystem>(GetLocalPlayer()))
	{
		SetupSavedKeyMappings(actions);
	}
	BindActions();
}

void AQPPlayerController::BindActions()
{
	UQPEnhancedInputComponent* const input = Cast<UQPEnhancedInputComponent>(InputComponent.Get());
	if (!input)
	{
		return;
	}
	const FQPGameplayTags::FInputTags& tags = FQPGameplayTags::Input;
	const auto bind = [this, input](const FGameplayTag& tag, void (AQPPlayerController::*handler)(const FInputActionValue&),
						  ETriggerEvent event = ETriggerEvent::Triggered) { input->BindActionByTag(tag, event, this, handler); };
	const auto bindInstance = [this, input](const FGameplayTag& tag, ETriggerEvent event,
								  void (AQPPlayerController::*handler)(const FInputActionInstance&))
	{ input->BindActionByTag(tag, event, this, handler); };
	bind(tags.PlayerActions.Respawn, &AQPPlayerController::Input_Respawn);
	bind(tags.PlayerActions.Chat, &AQPPlayerController::Input_Chat);
	bind(tags.PlayerActions.Hotbar_Shortcut1, &AQPPlayerController::Input_HotbarShortcut1);
	bind(tags.PlayerActions.Hotbar_Shortcut2, &AQPPlayerController::Input_HotbarShortcut2);
	bind(tags.PlayerActions.Hotbar_Shortcut3, &AQPPlayerController::Input_HotbarShortcut3);
	bind(tags.PlayerActions.Hotbar_Shortcut4, &AQPPlayerController::Input_HotbarShortcut4);
	bind(tags.PlayerActions.Hotbar_Shortcut5, &AQPPlayerController::Input_HotbarShortcut5);
	bind(tags.PlayerActions.Hotbar_Shortcut6, &AQPPlayerController::Input_HotbarShortcut6);
	bind(tags.PlayerActions.Hotbar_Shortcut7, &AQPPlayerController::Input_HotbarShortcut7);
	bind(tags.PlayerActions.Hotbar_Shortcut8, &AQPPlayerController::Input_HotbarShortcut8);
	bind(tags.PlayerActions.Hotbar_Shortcut9, &AQPPlayerController::Input_HotbarShortcut9);
	bind(tags.PlayerActions.Hotbar_Shortcut10, &AQPPlayerController::Input_HotbarShortcut10);
	bindInstance(tags.PlayerActions.HandheldSelectionRadialMenu, ETriggerEvent::Triggered,
		&AQPPlayerController::Input_HandheldRadialMenu_Started);
	bindInstance(tags.PlayerActions.HandheldSelectionRadialMenu, ETriggerEvent::Completed,
		&AQPPlayerController::Input_HandheldRadialMenu_Completed);
	bindInstance(
		tags.PlayerActions.Hotbar_RadialMenu, ETriggerEvent::Triggered, &AQPPlayerController::Input_HotbarRadialMenu_Started);
	bindInstance(
		tags.PlayerActions.Hotbar_RadialMenu, ETriggerEvent::Completed, &AQPPlayerController::Input_HotbarRadialMenu_Completed);
	bindInstance(tags.PlayerActions.Hotbar_RadialMenuPageDown, ETriggerEvent::Triggered,
		&AQPPlayerController::Input_HotbarRadialMenuPageDown);
	bindInstance(
		tags.PlayerActions.Hotbar_RadialMenuPageUp, ETriggerEvent::Triggered, &AQPPlayerController::Input_HotbarRadialMenuPageUp);
	bind(tags.Pause, &AQPPlayerController::Input_Pause);
	bind(tags.CheatMenu, &AQPPlayerController::Input_CheatMenu);
	bind(tags.DebugMenu, &AQPPlayerController::Input_DebugMenu, ETriggerEvent::Completed);
	bind(tags.PlayerActions.CycleHotbarAxis, &AQPPlayerController::Input_CycleHotbarAxis);
	bind(tags.PlayerActions.AttentionPing, &AQPPlayerController::Input_AttentionPing);
	bind(tags.PlayerActions.MapMarkerMode, &AQPPlayerController::Input_MapMarkerMode);
	bind(tags.PlayerActions.MapMarkerMode, &AQPPlayerController::Input_MapMarkerMode, ETriggerEvent::Completed);
	bind(tags.PlayerActions.MapMarkerPlace, &AQPPlayerController::Input_MapMarkerPlace);
	bind(tags.PlayerActions.Clipboard_Copy, &AQPPlayerController::Input_ClipboardCopy);
	bind(tags.PlayerActions.Clipboard_Paste, &AQPPlayerController::Input_ClipboardPaste);
	bind(tags.PlayerActions.ToggleMap, &AQPPlayerController::Input_ToggleMap);
	bind(tags.PlayerActions.TogglePhotoMode, &AQPPlayerController::Input_TogglePhotoMode);
	bind(tags.PhotoMode_FOVScrollAxis, &AQPPlayerController::Input_PhotoModeFOVScroll);
	bind(tags.PhotoMode_ToggleInstructionWidgetVisibility, &AQPPlayerController::Input_PhotoModeToggleInstructionWidget);
	bind(tags.PhotoMode_ToggleHiRes, &AQPPlayerController::Input_PhotoModeToggleHiRes);
}

void AQPPlayerController::BindToAction(
	const UInputAction* action, ETriggerEvent triggerEvent, FQPRuntimeInputActionDelegate delegate)
{
	UEnhancedInputComponent* const input = Cast<UEnhancedInputComponent>(InputComponent.Get());
	if (action && input)
	{
		input->BindAction(action, triggerEvent, delegate.GetUObject(), delegate.GetFunctionName());
	}
}

void AQPPlayerController::ClearActionBindingsForObject(UObject* object)
{
	UEnhancedInputComponent* const input = Cast<UEnhancedInputComponent>(InputComponent.Get());
	if (object && input)
	{
		input->ClearBindingsForObject(object);
	}
}

void AQPPlayerController::Input_Chat(const FInputActionValue& actionValue)
{
	if (actionValue.IsNonZero() && !IsPauseMenuOpen())
	{
		OnChat();
	}
}

void AQPPlayerController::Input_ToggleMap(const FInputActionValue& actionValue)
{
	if (actionValue.IsNonZero() && !IsPauseMenuOpen())
	{
		ToggleMap();
	}
}

void AQPPlayerController::Input_Pause(const FInputActionValue& actionValue)
{
	const AQPCharacterPlayer* const character = AQPCharacterPlayer::FindBody(GetPawn());
	if (!actionValue.IsNonZero() || !character || character->HasJustClosedMenu())
	{
		return;
	}
	if (mIsPhotoMode)
	{
		EnablePhotoMode(false);
	}
	else if (UQPGameUI* const gameUI = GetGameUI())
	{
		gameUI->Native_HandlePauseGamePressed();
	}
}

void AQPPlayerController::Input_ClipboardCopy(const FInputActionValue& actionValue)
{
	AQPCharacterPlayer* const character = GetPawn<AQPCharacterPlayer>();
	if (actionValue.IsNonZero() && character)
	{
		character->ClipboardCopy();
	}
}

void AQPPlayerController::Input_ClipboardPaste(const FInputActionValue& actionValue)
{
	AQPCharacterPlayer* const character = GetPawn<AQPCharacterPlayer>();
	if (actionValue.IsNonZero() && character)
	{
		character->ClipboardPaste();
	}
}

UQPGameUI* AQPPlayerController::GetGameUI() const
{
	const AQPHUD* const hud = GetHUD<AQPHUD>();
	if (!hud)
	{
		UE_LOG(LogGame, Warning, TEXT("AQPPlayerController::GetGameUI - Can't get the HUD!"));
	}
	return hud ? hud->GetGameUI() : nullptr;
}

bool AQPPlayerController::IsPauseMenuOpen() const
{
	const UQPGameUI* const gameUI = GetGameUI();
	return gameUI && gameUI->IsPauseMenuOpen();
}

void AQPPlayerController::ToggleCheatBoard()
{
	// Releases all keys, because a key that is released while the cheat board is open would stay pressed.
	FlushPressedKeys();
	if (AQPHUD* const hud = GetHUD<AQPHUD>())
	{
		hud->ToggleCheatBoard();
	}
}

void AQPPlayerController::SetMappingContextBound(UInputMappingContext* context, bool bind, int32 priority)
{
	UEnhancedInputLocalPlayerSubsystem* const input =
		ULocalPlayer::GetSubsystem<UEnhancedInputLocalPlayerSubsystem>(GetLocalPlayer());
	if (!IsValid(context) || !input)
	{
		return;
	}
	TArray<const UInputMappingContext*> contexts = {context};
	UQPLocalPlayer* const player = Cast<UQPLocalPlayer>(GetLocalPlayer());
	if (const UQPInputMappingContext* const parent = player ? Cast<UQPInputMappingContext>(context) : nullptr)
	{
		TArray<UQPInputMappingContext*> children;
		player->PopulateChildMappingContexts(parent, children);
		contexts.Append(children);
	}
	FModifyContextOptions options;
	options.bNotifyUserSettings = true;
	for (const UInputMappingContext* const each : contexts)
	{
		if (input->HasMappingContext(each) != bind)
		{
			bind ? input->AddMappingContext(each, priority, options) : input->RemoveMappingContext(each, options);
		}
	}
}

void AQPPlayerController::SetupSavedKeyMappings(UEnhancedInputLocalPlayerSubsystem* subsystem)
{
	const UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings();
	if (!settings || !mMappingContextChords)
	{
		return;
	}
	UEnhancedInputUserSettings* const keys = subsystem->GetUserSettings();
	if (UQPLocalPlayer* const player = Cast<UQPLocalPlayer>(GetLocalPlayer()))
	{
		player->PopulateEnhancedInputUserSettingsWithContexts(keys);
	}
	for (const FQPCustomInputActionMapping& mapping : settings->GetPlayerMappedKeys())
	{
		TArray<TWeakObjectPtr<UInputAction>> modifiers;
		for (const FKey& key : mapping.ModifierKeys)
		{
			if (const UInputAction* const action = UQPInputLibrary::FindChordAction(*mMappingContextChords, key))
			{
				modifiers.Add(const_cast<UInputAction*>(action));
			}
		}
		if (modifiers.Num() < mapping.ModifierKeys.Num())
		{
			// Skips the binding, because without one of its modifiers it would be another combination.
			continue;
		}
		subsystem->ZRT_AddPlayerMappedChordedActions(mapping.ActionName, modifiers);
		FMapPlayerKeyArgs args;
		args.MappingName = mapping.ActionName;
		args.NewKey = mapping.PrimaryKey;
		FGameplayTagContainer failure;
		keys->MapPlayerKey(args, failure);
	}

	const UQPOptionsSettings* const options = UQPOptionsSettings::Get();
	TArray<TWeakObjectPtr<UInputAction>> modifierActions;
	for (const TSoftObjectPtr<UInputAction>& action :
		{options->mCtrlInputAction, options->mAltInputAction, options->mShiftInputAction})
	{
		if (!action.IsNull())
		{
			modifierActions.Add(action.LoadSynchronous());
		}
	}
	subsystem->ZRT_SetModifierKeyInputActions(modifierActions);
	FModifyContextOptions atOnce;
	atOnce.bForceImmediately = true;
	subsystem->RequestRebuildControlMappings(atOnce, EInputMappingRebuildType::RebuildWithFlush);
}

void AQPPlayerController::OnInteractWidgetAddedOrRemoved(UQPInteractWidget* widget, bool added)
{
	if (AQPCharacterPlayer* const character = GetPawn<AQPCharacterPlayer>())
	{
		character->OnInteractWidgetAddedOrRemoved(widget, added);
	}
	const UQPGameUI* const screen = GetGameUI();
	const bool hasWindow = screen && !screen->GetOpenWidgets().IsEmpty();
	SetMappingContextBound(mMappingContextMapMarkerMode, !hasWindow, GetMappingContextPriority());
	if (added && mIsInMapMarkerMode)
	{
		ExitMapMarkerMode();
	}
	if (!added && widget && widget == mRadialMenu)
	{
		OnRadialMenuClosed();
	}
	if (widget && widget->mFlushMouseKeysOnOpen)
	{
		FlushMouseKeys();
	}
	OnToggleInteractionUI.Broadcast(added, widget ? widget->GetClass() : nullptr);
}

void AQPPlayerController::SetDisabledInputGate(FDisabledInputGate newDisabledInputGate)
{
	mDisabledInputGate = newDisabledInputGate;
	OnDisabledInputGateChanged();
	mDisabledInputGateChanged.Broadcast(mDisabledInputGate);
}

FDisabledInputGate AQPPlayerController::GetDisabledInputGate() const
{
	FDisabledInputGate gate = mDisabledInputGate;
	if (mIsPhotoMode)
	{
		gate.mChat = gate.mInventory = gate.mDismantle = gate.mUse = gate.mVehicleRecording = gate.mFlashLight = gate.mOpenCodex =
			gate.mResourceScanner = gate.mBuildGun = gate.mHotbar = gate.mToggleMap = true;
	}
	return gate;
}

void AQPPlayerController::ResetDisabledInputGate()
{
	if (IsInTutorialMode())
	{
		AQPTutorialIntroManager::Get(this)->SetInputGatesFromTutorialLevel(this);
	}
	else
	{
		SetDisabledInputGate(FDisabledInputGate());
	}
}

bool AQPPlayerController::IsInTutorialMode() const
{
	const AQPTutorialIntroManager* const tutorial = AQPTutorialIntroManager::Get(this);
	return tutorial && !tutorial->GetIsTutorialCompleted();
}

bool AQPPlayerController::IsPlayingIntroSequence() const
{
	const AQPCharacterPlayer* const body = GetPawn<AQPCharacterPlayer>();
	return body && body->IsPlayingIntroSequence();
}

void AQPPlayerController::ListenForOnOnboardingStepUpdated()
{
	if (AQPTutorialIntroManager* const tutorial = AQPTutorialIntroManager::Get(this))
	{
		tutorial->mOnOnboardingStepUpdated.AddUniqueDynamic(this, &AQPPlayerController::Native_OnOnboardingStepUpdated);
		Native_OnOnboardingStepUpdated(tutorial->GetCurrentOnboardingStep());
	}
	else
	{
		GetWorldTimerManager().SetTimerForNextTick(this, &AQPPlayerController::ListenForOnOnboardingStepUpdated);
	}
}

void AQPPlayerController::Native_OnOnboardingStepUpdated(UQPOnboardingStep* currentOnboardingStep)
{
	// Uses the tutorial's own step, which may differ from currentOnboardingStep after a game was loaded.
	if (const AQPTutorialIntroManager* const tutorial = currentOnboardingStep ? AQPTutorialIntroManager::Get(this) : nullptr)
	{
		tutorial->SetInputGatesFromTutorialLevel(this);
	}
}
