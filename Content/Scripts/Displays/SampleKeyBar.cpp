#include "SampleKeyBar.h"

#include "Character/QPCharacterPlayer.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Engine/LocalPlayer.h"
#include "EnhancedInputSubsystems.h"
#include "Equipment/QPChainsaw.h"
#include "Equipment/Weapons/QPWeapon.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Framework/QPGameInstance.h"
#include "GameFramework/PlayerInput.h"
#include "InputAction.h"
#include "Interface/QPInteractWidget.h"
#include "Player/QPInputLibrary.h"
#include "Player/QPInputMappingContext.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerInput.h"
#include "Progression/QPUnlockSubsystem.h"
#include "SampleWidgets.h"

void USampleKeyBar::NativeConstruct()
{
	Super::NativeConstruct();
	if (UQPGameInstance* const game = Cast<UQPGameInstance>(GetGameInstance()))
	{
		game->mOnActiveInputDeviceTypeChanged.AddUniqueDynamic(this, &USampleKeyBar::HearDevice);
	}
	if (AQPPlayerController* const player = GetOwningPlayer<AQPPlayerController>())
	{
		player->mOnInputActionRemapped.AddUniqueDynamic(this, &USampleKeyBar::HearNewKey);
	}
	UEnhancedInputLocalPlayerSubsystem* const keys =
		ULocalPlayer::GetSubsystem<UEnhancedInputLocalPlayerSubsystem>(GetOwningLocalPlayer());
	if (keys && mMode == EQPButtonHintBarMode::EnhancedInput)
	{
		keys->ControlMappingsRebuiltDelegate.AddUniqueDynamic(this, &USampleKeyBar::HearOtherMeanings);
	}
	Refresh();
}

void USampleKeyBar::NativeTick(const FGeometry& geometry, float deltaTime)
{
	Super::NativeTick(geometry, deltaTime);
	if (mMode == EQPButtonHintBarMode::EnhancedInput && Pause.IsOver(deltaTime, 0.2f))
	{
		ToolActions = FindToolActions();
		Pawn = GetOwningPlayerPawn();
		if (GetActions() != Shown)
		{
			Refresh();
		}
	}
}

/** Returns false if the tool ignores the key of this action. All tools share some keys, but not each tool uses all of them. */
static bool ReactsTo(const AQPEquipment& tool, FName action)
{
	return action == TEXT("PlayerActions_SecondaryFire") ? tool.HasDefaultAction(EDefaultEquipmentAction::SecondaryFire)
		   : action == TEXT("Equipment_Reload")          ? tool.IsA<AQPWeapon>() || tool.IsA<AQPChainsaw>()
														 : true;
}

TArray<FName> USampleKeyBar::FindToolActions()
{
	const UEnhancedInputLocalPlayerSubsystem* const keys =
		EverydayContexts.IsEmpty() ? nullptr
								   : ULocalPlayer::GetSubsystem<UEnhancedInputLocalPlayerSubsystem>(GetOwningLocalPlayer());
	if (!keys)
	{
		return {};
	}
	if (Contexts.IsEmpty())
	{
		TArray<UQPInputMappingContext*> contexts;
		UQPInputLibrary::GetPlayerRebindableMappingContexts(contexts);
		Contexts = TArray<TObjectPtr<UQPInputMappingContext>>(contexts);
	}
	// A key that several contexts use has the function of the one with the highest priority.
	TArray<TPair<int32, const UQPInputMappingContext*>> applied;
	for (const UQPInputMappingContext* const context : Contexts)
	{
		int32 priority = 0;
		if (!EverydayContexts.Contains(context) && keys->HasMappingContext(context, priority))
		{
			applied.Emplace(priority, context);
		}
	}
	applied.StableSort([](const auto& a, const auto& b) { return a.Key > b.Key; });
	const AQPCharacterPlayer* const body = GetOwningPlayerPawn<AQPCharacterPlayer>();
	const AQPEquipment* const tool = body ? body->GetEquipmentInSlot(EEquipmentSlot::ES_ARMS) : nullptr;
	TArray<FName> actions;
	// Mouse buttons are shown first, because they do what the tool is made for.
	int32 numOnMouse = 0;
	TSet<FKey> taken;
	for (const auto& [priority, context] : applied)
	{
		for (const FEnhancedActionKeyMapping& mapping : context->GetMappings())
		{
			const FName action = mapping.GetMappingName();
			if (!action.IsNone() && !taken.Contains(mapping.Key) && (!tool || ReactsTo(*tool, action)))
			{
				taken.Add(mapping.Key);
				actions.Insert(action, mapping.Key.IsMouseButton() ? numOnMouse++ : actions.Num());
			}
		}
	}
	return actions;
}

/** Returns the key that opens the menu and closes windows. Invalid until the player's input is set up. */
static FKey FindPauseKey(APlayerController* player, bool hasGamepad)
{
	return player && player->PlayerInput ? UQPInputLibrary::GetKeyMappingForAction(player, TEXT("PauseGame"), hasGamepad).Key
										 : FKey();
}

/** Returns false for actions that are blocked at the moment, as while swimming or in the tutorial, and for scanners that are locked. */
static bool IsPossible(const AQPCharacterPlayer& body, FName action)
{
	const AQPPlayerController* const player = body.GetQPPlayerController();
	const FDisabledInputGate gate = player ? player->GetDisabledInputGate() : FDisabledInputGate();
	const AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(&body);
	return action == TEXT("PlayerActions_Use")                  ? !gate.mUse
		   : action == TEXT("PlayerActions_BuildGun_Build")     ? body.CanEquipBuildGun()
		   : action == TEXT("PlayerActions_BuildGun_Dismantle") ? body.CanEquipBuildGunForDismantle()
		   : action == TEXT("PlayerActions_BuildGun_Paint")     ? body.CanEquipBuildGunForPaint()
		   : action == TEXT("PlayerActions_ToggleInventory")    ? !gate.mInventory
		   : action == TEXT("PlayerActions_ToggleCodex")        ? !gate.mOpenCodex
		   : action == TEXT("PlayerActions_Hotbar_RadialMenu")  ? !gate.mHotbar
		   : action == TEXT("PlayerActions_ToggleQuickSearch")  ? !gate.mOpenSearch && !gate.mBuildGun
		   : action == TEXT("PlayerActions_ToggleMap")          ? !gate.mToggleMap
		   : action == TEXT("PlayerActions_TogglePhotoMode")    ? !gate.mPhotoMode
		   : action == TEXT("PlayerActions_Chat")               ? !gate.mChat
		   : action == TEXT("ResourceScanner_Scan")             ? unlocks && !unlocks->GetScannableResources().IsEmpty()
																: true;
}

TArray<FName> USampleKeyBar::GetActions() const
{
	for (const auto& [vehicle, list] : VehicleActions)
	{
		if (Pawn.IsValid() && Pawn->IsA(vehicle))
		{
			return list.Actions;
		}
	}
	const AQPCharacterPlayer* const body = Cast<AQPCharacterPlayer>(Pawn.Get());
	return !ToolActions.IsEmpty() ? ToolActions
		   : body                 ? Actions.FilterByPredicate([body](FName action) { return IsPossible(*body, action); })
								  : Actions;
}

void USampleKeyBar::Refresh()
{
	if (mMode != EQPButtonHintBarMode::EnhancedInput)
	{
		HandleKeyHintsChanged();
		return;
	}
	// The bar exists a little longer than a player who leaves the server.
	if (!GetOwningPlayer())
	{
		return;
	}
	Pawn = GetOwningPlayerPawn();
	TArray<FQPButtonHintDescription> descriptions;
	Shown = GetActions();
	const bool hasGamepad = UQPBlueprintFunctionLibrary::IsUsingController(this);
	TArray<FEnhancedActionKeyMapping> mappings;
	UQPPlayerInput::GetActionMappings(GetOwningPlayer(), mappings);
	TArray<FName> told = Shown;
	if (const AQPCharacterPlayer* const body = Cast<AQPCharacterPlayer>(Pawn.Get()); hasGamepad && body && body->IsAliveAndWell())
	{
		for (const FName action : GamepadActions.FilterByPredicate([body](FName each) { return IsPossible(*body, each); }))
		{
			told.AddUnique(action);
		}
	}
	for (const FName action : told)
	{
		FQPButtonHintDescription& description = descriptions.AddDefaulted_GetRef();
		description.HintText = FText::FromStringTable(TEXT("OptionsInputs_Data"), TEXT("Mapping/") + action.ToString());
		TArray<FKey> heldWith;
		if (hasGamepad)
		{
			const TObjectPtr<UInputAction>* const twin = GamepadTwins.Find(action);
			description.InputAction =
				twin ? twin->Get() : UQPInputLibrary::FindInputActionByMappingName(GetOwningPlayer(), action).LoadSynchronous();
			description.Key = UQPPlayerInput::FindGamepadKey(mappings, action);
		}
		else if (UQPInputLibrary::GetCurrentMappingForAction(GetOwningPlayer(), action, description.Key, heldWith) &&
				 !heldWith.IsEmpty())
		{
			description.ComboKey = heldWith[0];
		}
	}
	// The pause key opens the menu. It has no mapping name, because players cannot change it.
	const FKey pause = FindPauseKey(GetOwningPlayer(), hasGamepad);
	if (!EverydayContexts.IsEmpty() && pause.IsValid())
	{
		FQPButtonHintDescription& menu = descriptions.AddDefaulted_GetRef();
		menu.HintText = INVTEXT("Menu");
		menu.Key = pause;
	}
	UpdateButtonHints(descriptions);
}

namespace
{
	/** Example: "Left Control + C: Copy" */
	FString Tell(const FQPKeyHint& hint)
	{
		const FString with = hint.ComboKey.IsValid() ? hint.ComboKey.GetDisplayName().ToString() + TEXT(" + ") : FString();
		return with + hint.Key.GetDisplayName().ToString() + TEXT(": ") + hint.HintText.ToString();
	}

	const FScriptBodyRegistration Show(TEXT("Hints.Show"),
		MakeScriptBody([](UQPButtonHintBar* bar)
			{ ShowText(*bar, TEXT("Keys"), FString::JoinBy(bar->GetCurrentKeyHints(), TEXT("; "), &Tell)); }));

	/** Lists the widget's keys that have a hint text, and for windows the pause key, which closes them. */
	void List(UQPUserWidget* widget, FName tag, TArray<FQPKeyHint>& hints)
	{
		const FKey pause = FindPauseKey(widget->GetOwningPlayer(), UQPBlueprintFunctionLibrary::IsUsingController(widget));
		if (widget->IsA<UQPInteractWidget>() && !widget->IsPopup() && pause.IsValid())
		{
			hints.Add({pause, FKey(), INVTEXT("Close")});
		}
		for (const FQPKeybinding& binding : widget->GetActiveKeybindings())
		{
			if (!binding.HintText.IsEmpty() && binding.HintTag == tag &&
				binding.Key.IsGamepadKey() == UQPBlueprintFunctionLibrary::IsUsingController(widget))
			{
				hints.Add({binding.Key, binding.ComboKey, binding.HintText, binding.Variant, binding.OverrideHintImageTag});
			}
		}
	}
	const FScriptBodyRegistration ListKeys(TEXT("Hints.List"), MakeScriptBody(&List));
}
