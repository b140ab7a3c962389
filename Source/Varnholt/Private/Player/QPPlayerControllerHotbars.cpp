#include "Blueprints/QPBlueprintDescriptor.h"
#include "Character/QPCharacterPlayer.h"
#include "Customization/QPCustomizationRecipe.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "Equipment/QPEquipment.h"
#include "Framework/QPGameState.h"
#include "Input/Events.h"
#include "InputActionValue.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPInteractWidget.h"
#include "Player/QPEmote.h"
#include "Player/QPFactoryCustomizationShortcut.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerInput.h"
#include "Player/QPPlayerState.h"
#include "Player/QPServerCall.h"
#include "Recipes/QPRecipe.h"
#include "Settings/QPFactorySettings.h"
#include "Settings/QPGameUserSettings.h"
#include "VarnholtLog.h"

// Functions for the player's hotbars. The server changes their content, but the player's computer selects the active one.

UQPPlayerHotbar* AQPPlayerController::GetActiveHotbar() const
{
	return GetHotbarAtIndex(GetCurrentHotbarIndex());
}

void AQPPlayerController::GetAllHotbars(TArray<UQPPlayerHotbar*>& out_hotbars) const
{
	if (const AQPPlayerState* const player = GetPlayerState<AQPPlayerState>())
	{
		player->GetAllHotbars(out_hotbars);
	}
}

UQPPlayerHotbar* AQPPlayerController::GetHotbarAtIndex(int32 hotbarIndex) const
{
	const AQPPlayerState* const player = GetPlayerState<AQPPlayerState>();
	return player ? player->GetHotbarAtIndex(hotbarIndex) : nullptr;
}

UQPPlayerHotbar* AQPPlayerController::FindHotbar(int32 index) const
{
	return index == INDEX_NONE ? GetActiveHotbar() : GetHotbarAtIndex(index);
}

int32 AQPPlayerController::GetNumHotbars() const
{
	const AQPPlayerState* const player = GetPlayerState<AQPPlayerState>();
	return player ? player->GetNumHotbars() : 0;
}

int32 AQPPlayerController::GetCurrentHotbarIndex() const
{
	const AQPPlayerState* const player = GetPlayerState<AQPPlayerState>();
	return player ? player->GetActiveHotbarIndex() : 0;
}

void AQPPlayerController::GetCurrentShortcuts(TArray<UQPHotbarShortcut*>& out_shortcuts) const
{
	TArray<UQPHotbarShortcut*> slots;
	GetCurrentShortcutsInSlots(slots);
	slots.Remove(nullptr);
	out_shortcuts.Append(slots);
}

void AQPPlayerController::GetCurrentShortcutsInSlots(TArray<UQPHotbarShortcut*>& out_shortcuts) const
{
	if (const UQPPlayerHotbar* const hotbar = GetActiveHotbar())
	{
		out_shortcuts.Empty();
		out_shortcuts.Append(hotbar->GetAllShortcuts());
	}
}

int32 AQPPlayerController::GetRecipeShortcutIndex(TSubclassOf<UQPRecipe> recipe) const
{
	TArray<UQPHotbarShortcut*> shortcuts;
	GetCurrentShortcuts(shortcuts);
	return shortcuts.IndexOfByPredicate(
		[recipe](const UQPHotbarShortcut* shortcut)
		{
			const UQPRecipeShortcut* const builds = Cast<UQPRecipeShortcut>(shortcut);
			return builds && builds->GetRecipe() == recipe;
		});
}

int32 AQPPlayerController::GetShortcutIndexFromKey(const FKeyEvent& key) const
{
	check(PlayerInput);
	return UQPFactorySettings::Get()->mShortcutMap.IndexOfByPredicate(
		[&](FName action)
		{
			return PlayerInput->GetKeysForAction(action).ContainsByPredicate(
				[&key](const FInputActionKeyMapping& mapping)
				{
					return mapping.Key == key.GetKey() && mapping.bShift == key.IsShiftDown() &&
						   mapping.bCtrl == key.IsControlDown() && mapping.bAlt == key.IsAltDown() &&
						   mapping.bCmd == key.IsCommandDown();
				});
		});
}

bool AQPPlayerController::DoesHotbarContainMaterialCustomization() const
{
	TArray<UQPHotbarShortcut*> shortcuts;
	GetCurrentShortcuts(shortcuts);
	return shortcuts.ContainsByPredicate(
		[](const UQPHotbarShortcut* shortcut)
		{
			const UQPFactoryCustomizationShortcut* const paints = Cast<UQPFactoryCustomizationShortcut>(shortcut);
			const TSubclassOf<UQPCustomizationRecipe> recipe = paints ? paints->GetCustomizationRecipe() : nullptr;
			const UClass* const description = recipe ? UQPCustomizationRecipe::GetCustomizationDescriptor(recipe).Get() : nullptr;
			return description && description->IsChildOf(UQPFactoryCustomizationDescriptor_Material::StaticClass());
		});
}

void AQPPlayerController::CycleToNextHotbar()
{
	const int32 current = GetCurrentHotbarIndex();
	SetHotbarIndex(current < GetNumHotbars() - 1 ? current + 1 : 0);
}

void AQPPlayerController::CycleToPreviousHotbar()
{
	const int32 current = GetCurrentHotbarIndex();
	SetHotbarIndex((current >= 1 ? current : GetNumHotbars()) - 1);
}

void AQPPlayerController::SetHotbarIndex(int32 index)
{
	if (index == GetCurrentHotbarIndex())
	{
		return;
	}
	if (!HasAuthority())
	{
		Server_SetHotbarIndex(index);
	}
	if (AQPPlayerState* const player = GetPlayerState<AQPPlayerState>())
	{
		player->SetHotbarIndex(index);
	}
}

QP_SERVER_CALL(AQPPlayerController, Server_SetHotbarIndex).EvenDead();
void AQPPlayerController::Server_SetHotbarIndex_Implementation(int32 index)
{
	SetHotbarIndex(index);
}

void AQPPlayerController::Input_CycleHotbarAxis(const FInputActionValue& actionValue)
{
	if (actionValue.IsNonZero())
	{
		const UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings();
		const bool isForward = settings && settings->GetIntOptionValue(TEXT("QP.HotbarSwapDirection")) == 1;
		actionValue.Get<float>() > 0.f == isForward ? CycleToNextHotbar() : CycleToPreviousHotbar();
	}
}

void AQPPlayerController::PressShortcut(const FInputActionValue& value, int32 index)
{
	if (!value.IsNonZero())
	{
		return;
	}
	UQPGameUI* const gameUI = GetGameUI();
	UQPInteractWidget* const window = gameUI ? gameUI->GetInteractWidgetOfClass(UQPInteractWidget::StaticClass()) : nullptr;
	if (!window || !window->Consumes(*FString::Printf(TEXT("Shortcut%d"), index + 1)))
	{
		ExecuteShortcut(index);
	}
	else if (!GetDisabledInputGate().mHotbar && !gameUI->OnShortcutPressed(index))
	{
		// Only the window itself can use the key.
		window->OnShortcutPressed(index);
	}
}

void AQPPlayerController::ExecuteShortcut(int32 shortcutIndex)
{
	if (GetDisabledInputGate().mHotbar)
	{
		UE_LOG(LogInput, VeryVerbose,
			TEXT("AQPPlayerController::ExecuteShortcut(%i) - Failed because hotbar is disabled through input gate."),
			shortcutIndex);
		return;
	}
	UQPGameUI* const gameUI = GetGameUI();
	if (gameUI && gameUI->OnShortcutPressed(shortcutIndex))
	{
		UE_LOG(LogInput, VeryVerbose, TEXT("AQPPlayerController::ExecuteShortcut(%i) - Handled by QPGameUI."), shortcutIndex);
		return;
	}
	UQPInteractWidget* const widget = gameUI ? gameUI->GetInteractWidgetOfClass(UQPInteractWidget::StaticClass()) : nullptr;
	if (widget && widget->OnShortcutPressed(shortcutIndex))
	{
		UE_LOG(LogInput, VeryVerbose, TEXT("AQPPlayerController::ExecuteShortcut(%i) - Handled by Interact Widget \"%s\"."),
			shortcutIndex, *widget->GetName());
		return;
	}
	const AQPCharacterPlayer* const character = GetPawn<AQPCharacterPlayer>();
	AQPEquipment* const equipment = character ? character->GetEquipmentInSlot(EEquipmentSlot::ES_ARMS) : nullptr;
	if (equipment && equipment->OnShortcutPressed(shortcutIndex))
	{
		UE_LOG(LogInput, VeryVerbose, TEXT("AQPPlayerController::ExecuteShortcut(%i) - Handled by Equipment \"%s\"."),
			shortcutIndex, *equipment->GetName());
		return;
	}
	const UQPPlayerHotbar* const hotbar = GetActiveHotbar();
	UQPHotbarShortcut* const shortcut = hotbar ? hotbar->GetShortcutAtIndex(shortcutIndex) : nullptr;
	if (!shortcut)
	{
		return;
	}
	if (!shortcut->IsValidShortcut(this))
	{
		UE_LOG(LogInput, VeryVerbose,
			TEXT("AQPPlayerController::ExecuteShortcut(%i) - Failed because \"IsValidShortcut\" returned false."), shortcutIndex);
		if (gameUI)
		{
			gameUI->ShowTextNotification(FText::FromStringTable(TEXT("Messages_UI"), TEXT("Hotbar/NotAvailable")));
		}
		return;
	}
	shortcut->Execute(this);
	shortcut->UpdateActiveShortcut(this);
	UE_LOG(LogInput, VeryVerbose, TEXT("AQPPlayerController::ExecuteShortcut(%i) - Executed hotbar shortcut."), shortcutIndex);
}

void AQPPlayerController::SetShortcut(int32 ShortcutIndex, TSubclassOf<UQPRecipe> Recipe, UQPBlueprintDescriptor* Blueprint)
{
	check(Recipe || Blueprint);
	if (!Recipe)
	{
		SetBlueprintShortcutOnIndex(Blueprint->GetBlueprintNameAsString(), ShortcutIndex);
	}
	else if (Recipe->IsChildOf<UQPCustomizationRecipe>())
	{
		SetCustomizationShortcutOnIndex(Recipe.Get(), ShortcutIndex);
	}
	else
	{
		SetRecipeShortcutOnIndex(Recipe, ShortcutIndex);
	}
}

void AQPPlayerController::SetRecipeShortcutOnIndex(TSubclassOf<UQPRecipe> recipe, int32 onIndex, int32 onHotbarIndex)
{
	if (!recipe)
	{
		return;
	}
	if (!HasAuthority())
	{
		Server_SetRecipeShortcutOnIndex(recipe, onIndex, onHotbarIndex);
	}
	else if (UQPPlayerHotbar* const hotbar = FindHotbar(onHotbarIndex))
	{
		hotbar->SetRecipeShortcutAtIndex(onIndex, recipe);
	}
}

QP_SERVER_CALL(AQPPlayerController, Server_SetRecipeShortcutOnIndex).EvenDead();
void AQPPlayerController::Server_SetRecipeShortcutOnIndex_Implementation(
	TSubclassOf<UQPRecipe> recipe, int32 onIndex, int32 onHotbarIndex)
{
	SetRecipeShortcutOnIndex(recipe, onIndex, onHotbarIndex);
}

void AQPPlayerController::SetEmoteShortcutOnIndex(TSubclassOf<UQPEmote> emote, int32 onIndex)
{
	if (!emote)
	{
		return;
	}
	if (!HasAuthority())
	{
		Server_SetEmoteShortcutOnIndex(emote, onIndex);
	}
	else if (UQPPlayerHotbar* const hotbar = GetActiveHotbar())
	{
		hotbar->SetEmoteAtIndex(onIndex, emote);
	}
}

QP_SERVER_CALL(AQPPlayerController, Server_SetEmoteShortcutOnIndex).EvenDead();
void AQPPlayerController::Server_SetEmoteShortcutOnIndex_Implementation(TSubclassOf<UQPEmote> emote, int32 onIndex)
{
	SetEmoteShortcutOnIndex(emote, onIndex);
}

void AQPPlayerController::SetCustomizationShortcutOnIndex(TSubclassOf<UQPCustomizationRecipe> customizationRecipe, int32 onIndex)
{
	if (!customizationRecipe)
	{
		return;
	}
	if (!HasAuthority())
	{
		Server_SetCustomizationShortcutOnIndex(customizationRecipe, onIndex);
	}
	else if (UQPPlayerHotbar* const hotbar = GetActiveHotbar())
	{
		hotbar->SetFactoryCustomizationShortcutAtIndex(onIndex, customizationRecipe);
	}
}

QP_SERVER_CALL(AQPPlayerController, Server_SetCustomizationShortcutOnIndex).EvenDead();
void AQPPlayerController::Server_SetCustomizationShortcutOnIndex_Implementation(
	TSubclassOf<UQPCustomizationRecipe> customizationRecipe, int32 onIndex)
{
	SetCustomizationShortcutOnIndex(customizationRecipe, onIndex);
}

void AQPPlayerController::SetBlueprintShortcutOnIndex(const FString& blueprintName, int32 onIndex)
{
	if (blueprintName.IsEmpty())
	{
		return;
	}
	if (!HasAuthority())
	{
		Server_SetBlueprintShortcutOnIndex(blueprintName, onIndex);
	}
	else if (UQPPlayerHotbar* const hotbar = GetActiveHotbar())
	{
		hotbar->SetBlueprintAtIndex(onIndex, blueprintName);
	}
}

QP_SERVER_CALL(AQPPlayerController, Server_SetBlueprintShortcutOnIndex).EvenDead();
void AQPPlayerController::Server_SetBlueprintShortcutOnIndex_Implementation(const FString& blueprintName, int32 onIndex)
{
	SetBlueprintShortcutOnIndex(blueprintName, onIndex);
}

void AQPPlayerController::RemoveShortcutAtIndex(int32 onIndex, int32 onHotbarIndex)
{
	if (!HasAuthority())
	{
		Server_RemoveShortcutOnIndex(onIndex, onHotbarIndex);
	}
	else if (UQPPlayerHotbar* const hotbar = FindHotbar(onHotbarIndex))
	{
		hotbar->RemoveShortcutAtIndex(onIndex);
	}
}

QP_SERVER_CALL(AQPPlayerController, Server_RemoveShortcutOnIndex).EvenDead();
void AQPPlayerController::Server_RemoveShortcutOnIndex_Implementation(int32 onIndex, int32 onHotbarIndex)
{
	RemoveShortcutAtIndex(onIndex, onHotbarIndex);
}

// Colors of new buildings

void AQPPlayerController::SetDefaultSwatchForBuildableGroup(
	TSubclassOf<UQPSwatchGroup> swatchGroup, TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> newSwatch)
{
	AQPGameState* const gameState = HasAuthority() ? AQPGameState::Find(GetWorld()) : nullptr;
	if (!HasAuthority())
	{
		Server_SetDefaultSwatchForBuildableGroup(swatchGroup, newSwatch);
	}
	else if (gameState)
	{
		gameState->SetDefaultSwatchForBuildableGroup(swatchGroup, newSwatch);
	}
}

void AQPPlayerController::Server_SetDefaultSwatchForBuildableGroup_Implementation(
	TSubclassOf<UQPSwatchGroup> swatchGroup, TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> newSwatch)
{
	SetDefaultSwatchForBuildableGroup(swatchGroup, newSwatch);
}
