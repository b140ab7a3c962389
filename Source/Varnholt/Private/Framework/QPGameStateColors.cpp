#include "Buildables/QPBuildableSubsystem.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "Engine/World.h"
#include "Framework/QPGameState.h"
#include "GameFramework/PlayerController.h"
#include "Player/QPFactoryCustomizationShortcut.h"
#include "Player/QPPlayerHotbar.h"
#include "Player/QPPlayerState.h"
#include "Progression/QPSchematic.h"
#include "Progression/QPSchematicManager.h"
#include "VarnholtLog.h"

void AQPGameState::ClaimPlayerColor(AQPPlayerState* playerState)
{
	if (mFreePlayerColors.IsEmpty())
	{
		mFreePlayerColors = UQPPlayerSettings::Get()->mPlayerColors;
	}
	if (!mFreePlayerColors.IsEmpty())
	{
		playerState->SetPlayerColorData(mFreePlayerColors[0]);
		mFreePlayerColors.RemoveAt(0);
	}
}

void AQPGameState::ReleasePlayerColor(AQPPlayerState* playerState)
{
	mFreePlayerColors.AddUnique(playerState->GetSlotData());
}

void AQPGameState::AddPlayerColorPreset(FText presetName, FLinearColor color)
{
	if (HasAuthority())
	{
		mPlayerGlobalColorPresets.Add({presetName, color});
	}
}

void AQPGameState::RemovePlayerColorPresetAtIndex(int32 index)
{
	if (HasAuthority() && mPlayerGlobalColorPresets.IsValidIndex(index))
	{
		mPlayerGlobalColorPresets.RemoveAt(index);
	}
}

// Colors of buildings and lights

void AQPGameState::SetupColorSlots_Data(const TArray<FFactoryCustomizationColorSlot>& colorSlots)
{
	if (HasAuthority() && !Exchange(mColorSlotsAreSetUp, true))
	{
		mBuildingColorSlots_Data = colorSlots;
	}
}

void AQPGameState::Server_SetBuildingColorDataForSlot_Implementation(uint8 slotIdx, FFactoryCustomizationColorSlot colorData)
{
	if (mBuildingColorSlots_Data.IsValidIndex(slotIdx))
	{
		mBuildingColorSlots_Data[slotIdx] = colorData;
		ForceNetUpdate();
		OnRep_BuildingColorSlot_Data();
	}
}

/** Updates the paint shortcuts in the local player's hotbar that use these color slots. */
static void RefreshSwatchesOnHotbar(const UWorld* world, const TArray<int32>& colorSlots)
{
	const APlayerController* const controller = colorSlots.IsEmpty() ? nullptr : world->GetFirstPlayerController();
	const AQPPlayerState* const player = controller ? controller->GetPlayerState<AQPPlayerState>() : nullptr;
	UQPPlayerHotbar* const hotbar = player ? player->GetActiveHotbar() : nullptr;
	for (UQPHotbarShortcut* const shortcut : hotbar ? hotbar->GetAllShortcuts() : TArray<TObjectPtr<UQPHotbarShortcut>>())
	{
		const UQPFactoryCustomizationShortcut* const paint = Cast<UQPFactoryCustomizationShortcut>(shortcut);
		const TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> swatch =
			paint ? UQPCustomizationRecipe::GetCustomizationDescriptor(paint->GetCustomizationRecipe()).Get() : nullptr;
		if (swatch && colorSlots.Contains(UQPFactoryCustomizationDescriptor::GetID(swatch)))
		{
			hotbar->OnShortcutChanged(shortcut);
		}
	}
}

void AQPGameState::OnRep_BuildingColorSlot_Data()
{
	AQPBuildableSubsystem* const subsystem = AQPBuildableSubsystem::Get(GetWorld());
	TArray<int32> changed;
	for (int32 slot = 0; subsystem && slot < mBuildingColorSlots_Data.Num(); ++slot)
	{
		if (!(subsystem->GetColorSlot_Data(uint8(slot)) == mBuildingColorSlots_Data[slot]))
		{
			subsystem->SetColorSlot_Data(uint8(slot), mBuildingColorSlots_Data[slot]);
			changed.Add(slot);
		}
	}
	RefreshSwatchesOnHotbar(GetWorld(), changed);
}

FFactoryCustomizationColorSlot AQPGameState::GetBuildingColorDataForSlot(uint8 slot) const
{
	if (!mBuildingColorSlots_Data.IsValidIndex(slot))
	{
		UE_LOG(LogGame, Warning, TEXT("GetBuildingColorDataForSlot was called BEFORE colors were initialized!"));
		return FFactoryCustomizationColorSlot();
	}
	return mBuildingColorSlots_Data[slot];
}

const FFactoryCustomizationColorSlot& AQPGameState::FindColorSlot(uint8 slot) const
{
	static const FFactoryCustomizationColorSlot black;
	return mBuildingColorSlots_Data.IsEmpty()
			   ? black
			   : mBuildingColorSlots_Data[FMath::Min(int32(slot), mBuildingColorSlots_Data.Num() - 1)];
}

void AQPGameState::Server_SetBuildableLightColorSlot_Implementation(uint8 slotIdx, FLinearColor color)
{
	if (mBuildableLightColorSlots.IsValidIndex(slotIdx))
	{
		mBuildableLightColorSlots[slotIdx] = color;
		OnRep_BuildableLightColorSlots();
	}
}

void AQPGameState::OnRep_BuildableLightColorSlots()
{
	if (AQPBuildableSubsystem* const subsystem = AQPBuildableSubsystem::Get(GetWorld()))
	{
		subsystem->BuildableLightColorSlotsUpdated(mBuildableLightColorSlots);
	}
}

// Default swatches of new buildings

template <typename ArrayType>
static auto FindGroup(ArrayType& groups, TSubclassOf<UQPSwatchGroup> group)
{
	return groups.FindByPredicate([&](const FSwatchGroupData& entry) { return entry.SwatchGroup == group; });
}

TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> AQPGameState::GetCurrentSwatchForSwatchGroup(
	TSubclassOf<UQPSwatchGroup> swatchGroup) const
{
	if (!swatchGroup)
	{
		UE_LOG(LogGame, Warning, TEXT("Get Current Swatch for Group called with Null Group!"));
		swatchGroup = UQPSwatchGroup_Standard::StaticClass();
	}
	const FSwatchGroupData* const group = FindGroup(mSwatchGroupDatum, swatchGroup);
	if (!group || !group->Swatch)
	{
		UE_LOG(LogGame, Warning, TEXT("AQPGameState::GetCurrentSwatchForSwatchGroup didn't find a swatch for group %s"),
			*GetFullNameSafe(swatchGroup));
	}
	return group ? group->Swatch : nullptr;
}

void AQPGameState::SetDefaultSwatchForBuildableGroup(
	TSubclassOf<UQPSwatchGroup> swatchGroup, TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> newSwatch)
{
	if (!newSwatch)
	{
		UE_LOG(LogGame, Warning, TEXT("Attempting to set swatch to default SwatchGroup to NULLPTR"));
		return;
	}
	if (UQPFactoryCustomizationDescriptor::GetID(newSwatch) == FFactoryCustomizationColorSlot::CustomID)
	{
		UE_LOG(LogGame, Warning, TEXT("Failed to set color swatch for buildable group. Custom Swatch is invalid for this."));
		return;
	}
	if (FSwatchGroupData* const group = FindGroup(mSwatchGroupDatum, swatchGroup))
	{
		group->Swatch = newSwatch;
	}
}

bool AQPGameState::IsCustomizerRecipeUnlocked() const
{
	return mSchematicManager && mSchematicManager->IsSchematicPurchased(mUnlockCustomizerSchematic.LoadSynchronous());
}
