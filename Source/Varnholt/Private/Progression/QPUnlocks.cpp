#include "Progression/QPUnlocks.h"

#include "Customization/QPPlayerCustomizationDesc.h"
#include "Equipment/QPTapeData.h"
#include "GameFramework/PlayerController.h"
#include "Player/QPEmote.h"
#include "Player/QPPlayerState.h"
#include "Progression/QPSchematic.h"
#include "Progression/QPSchematicManager.h"
#include "Progression/QPUnlockSettings.h"
#include "Recipes/QPRecipe.h"
#include "Recipes/QPRecipeManager.h"
#include "Saving/VarnholtCustomVersion.h"

void UQPUnlock::Unlock(AQPUnlockSubsystem* unlockSubsystem)
{
	OnUnlock(unlockSubsystem);
	Apply(unlockSubsystem);
}

void UQPUnlock::Apply(AQPUnlockSubsystem* unlockSubsystem)
{
	OnApply(unlockSubsystem);
}

TSubclassOf<UQPSchematic> UQPUnlockSettings::GetCheckmarkSchematicClass()
{
	return Get()->mCheckmarkSchematic.LoadSynchronous();
}

// Recipes and schematics

void UQPUnlockRecipe::Unlock(AQPUnlockSubsystem* unlockSubsystem)
{
	Super::Unlock(unlockSubsystem);
	for (const TSubclassOf<UQPRecipe>& recipe : mRecipes)
	{
		unlockSubsystem->MarkRecipeAsNew(recipe);
	}
}

void UQPUnlockRecipe::Apply(AQPUnlockSubsystem* unlockSubsystem)
{
	Super::Apply(unlockSubsystem);
	AQPRecipeManager* const manager = AQPRecipeManager::Get(unlockSubsystem);
	for (const TSubclassOf<UQPRecipe>& recipe : mRecipes)
	{
		if (manager && recipe)
		{
			manager->AddAvailableRecipe(recipe);
		}
	}
}

void UQPUnlockBlueprints::Apply(AQPUnlockSubsystem* unlockSubsystem)
{
	Super::Apply(unlockSubsystem);
	unlockSubsystem->UnlockBlueprints();
}

void UQPUnlockSchematic::Apply(AQPUnlockSubsystem* unlockSubsystem)
{
	Super::Apply(unlockSubsystem);
	AQPSchematicManager* const manager = AQPSchematicManager::Get(unlockSubsystem);
	for (const TSubclassOf<UQPSchematic>& schematic : mSchematics)
	{
		if (manager && schematic && !manager->IsSchematicPurchased(schematic))
		{
			manager->GiveAccessToSchematic(schematic, nullptr);
		}
	}
}

// Inventory slots and central storage

void UQPUnlockInventorySlot::Apply(AQPUnlockSubsystem* unlockSubsystem)
{
	Super::Apply(unlockSubsystem);
	unlockSubsystem->UnlockInventorySlots(mNumInventorySlotsToUnlock);
}

void UQPUnlockArmEquipmentSlot::Apply(AQPUnlockSubsystem* unlockSubsystem)
{
	Super::Apply(unlockSubsystem);
	unlockSubsystem->UnlockArmEquipmentSlots(mNumArmEquipmentSlotsToUnlock);
}

void UQPUnlockCentralStorageItemLimit::Apply(AQPUnlockSubsystem* unlockSubsystem)
{
	Super::Apply(unlockSubsystem);
	unlockSubsystem->UnlockCentralStorageItemStackLimit(mItemStackLimitIncrease);
}

void UQPUnlockCentralStorageUploadSlots::Apply(AQPUnlockSubsystem* unlockSubsystem)
{
	Super::Apply(unlockSubsystem);
	unlockSubsystem->UnlockCentralStorageUploadSlots(mNumSlotsToUnlock);
}

void UQPUnlockCentralStorageUploadSpeed::Apply(AQPUnlockSubsystem* unlockSubsystem)
{
	Super::Apply(unlockSubsystem);
	unlockSubsystem->UnlockCentralStorageUploadSpeed(mUploadSpeedPercentageDecrease);
}

// Features of the game, such as the map

void UQPUnlockMap::Apply(AQPUnlockSubsystem* unlockSubsystem)
{
	Super::Apply(unlockSubsystem);
	unlockSubsystem->UnlockMap();
}

void UQPUnlockCustomizer::Apply(AQPUnlockSubsystem* unlockSubsystem)
{
	Super::Apply(unlockSubsystem);
	unlockSubsystem->UnlockCustomizer();
}

void UQPUnlockBuildEfficiency::Apply(AQPUnlockSubsystem* unlockSubsystem)
{
	Super::Apply(unlockSubsystem);
	unlockSubsystem->UnlockBuildEfficiency();
}

void UQPUnlockBuildOverclock::Apply(AQPUnlockSubsystem* unlockSubsystem)
{
	Super::Apply(unlockSubsystem);
	unlockSubsystem->UnlockBuildOverclock();
}

void UQPUnlockBuildProductionBoost::Apply(AQPUnlockSubsystem* unlockSubsystem)
{
	Super::Apply(unlockSubsystem);
	unlockSubsystem->UnlockBuildProductionBoost();
}

void UQPUnlockSAMIntensity::Apply(AQPUnlockSubsystem* unlockSubsystem)
{
	Super::Apply(unlockSubsystem);
	unlockSubsystem->UnlockSAMIntensity(mSAMIntensity, false);
}

// Scanners

void UQPUnlockScannableResource::PostLoad()
{
	Super::PostLoad();
	if (GetLinkerCustomVersion(FVarnholtCustomVersion::GUID) < FVarnholtCustomVersion::PairsOfScannableResources)
	{
		for (const TSubclassOf<UQPResourceDescriptor>& resource : mResourcesToAddToScanner)
		{
			mResourcePairsToAddToScanner.Add({resource, EResourceNodeType::Node});
		}
	}
}

void UQPUnlockScannableResource::Apply(AQPUnlockSubsystem* unlockSubsystem)
{
	Super::Apply(unlockSubsystem);
	for (const FScannableResourcePair& resource : mResourcePairsToAddToScanner)
	{
		if (resource.ResourceDescriptor)
		{
			unlockSubsystem->UnlockScannableResource(resource);
		}
	}
}

void UQPUnlockScannableObject::Apply(AQPUnlockSubsystem* unlockSubsystem)
{
	Super::Apply(unlockSubsystem);
	for (const FScannableObjectData& object : mScannableObjects)
	{
		if (object.ItemDescriptor)
		{
			unlockSubsystem->UnlockScannableObject(object);
		}
	}
}

// Emotes, tapes for the boom box, and player customizations

void UQPUnlockEmote::Apply(AQPUnlockSubsystem* unlockSubsystem)
{
	Super::Apply(unlockSubsystem);
	for (const TSubclassOf<UQPEmote>& emote : mEmotes)
	{
		unlockSubsystem->UnlockEmote(emote);
	}
}

void UQPUnlockTape::Unlock(AQPUnlockSubsystem* unlockSubsystem)
{
	for (const TSubclassOf<UQPTapeData>& tape : mTapeUnlocks)
	{
		unlockSubsystem->UnlockTape(tape);
	}
	Super::Unlock(unlockSubsystem);
}

void UQPUnlockTape::Apply(AQPUnlockSubsystem* unlockSubsystem)
{
	for (const TSubclassOf<UQPTapeData>& tape : mTapeUnlocks)
	{
		unlockSubsystem->UnlockTape(tape);
	}
	Super::Apply(unlockSubsystem);
}

void UQPUnlockCustomization::Apply(AQPUnlockSubsystem* unlockSubsystem)
{
	for (const TSubclassOf<UQPPlayerCustomizationDesc>& customization : mCustomizationUnlocks)
	{
		unlockSubsystem->UnlockPlayerCustomization(customization);
	}
	Super::Apply(unlockSubsystem);
}

bool UQPUnlockCheckmark::HasPlayerUnlockedCheckmark(
	APlayerController* playerController, AQPUnlockSubsystem* unlockSubsystem) const
{
	const AQPPlayerState* const player = playerController ? playerController->GetPlayerState<AQPPlayerState>() : nullptr;
	return player && unlockSubsystem && unlockSubsystem->DoesPlayerHaveCheckmarkUnlocked(player->GetPlayerName());
}
