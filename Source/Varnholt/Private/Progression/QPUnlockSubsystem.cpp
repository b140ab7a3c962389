#include "Progression/QPUnlockSubsystem.h"

#include "Character/QPCharacterPlayer.h"
#include "Customization/QPPlayerCustomizationDesc.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "Equipment/QPTapeData.h"
#include "Framework/QPGameState.h"
#include "Net/Replication.h"
#include "Player/QPEmote.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerSettings.h"
#include "Player/QPPlayerState.h"
#include "Progression/QPSchematicManager.h"
#include "Progression/QPUnlocks.h"
#include "Progression/QPUnlockSettings.h"
#include "Recipes/QPRecipe.h"
#include "Recipes/QPRecipeManager.h"
#include "Storage/QPCentralStorageSettings.h"
#include "VarnholtLog.h"

AQPUnlockSubsystem::AQPUnlockSubsystem()
{
	mNumTotalInventorySlots = FMath::Max(0, UQPPlayerSettings::Get()->mDefaultPlayerInventorySlots);
	mNumTotalArmEquipmentSlots = FMath::Max(0, UQPPlayerSettings::Get()->mDefaultArmEquipmentSlots);
}

AQPUnlockSubsystem* AQPUnlockSubsystem::Get(const UWorld* world)
{
	const AQPGameState* const state = AQPGameState::Find(world);
	return state ? state->GetUnlockSubsystem() : nullptr;
}

AQPUnlockSubsystem* AQPUnlockSubsystem::Get(const UObject* worldContext)
{
	const AQPGameState* const state = AQPGameState::Find(worldContext);
	return state ? state->GetUnlockSubsystem() : nullptr;
}

void AQPUnlockSubsystem::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPUnlockSubsystem, mScannableResourcesPairs);
	DOREPLIFETIME(AQPUnlockSubsystem, mScannableObjectData);
	DOREPLIFETIME(AQPUnlockSubsystem, mIsMapUnlocked);
	DOREPLIFETIME(AQPUnlockSubsystem, mIsBuildingEfficiencyUnlocked);
	DOREPLIFETIME(AQPUnlockSubsystem, mIsBuildingOverclockUnlocked);
	DOREPLIFETIME(AQPUnlockSubsystem, mIsBlueprintsUnlocked);
	DOREPLIFETIME(AQPUnlockSubsystem, mIsCustomizerUnlocked);
	DOREPLIFETIME(AQPUnlockSubsystem, mIsBuildingProductionBoostUnlocked);
	DOREPLIFETIME(AQPUnlockSubsystem, mSAMIntensity);
	DOREPLIFETIME(AQPUnlockSubsystem, mNumTotalInventorySlots);
	DOREPLIFETIME(AQPUnlockSubsystem, mNumTotalArmEquipmentSlots);
	DOREPLIFETIME(AQPUnlockSubsystem, mUnlockedEmotes);
	DOREPLIFETIME(AQPUnlockSubsystem, mUnlockedTapes);
	DOREPLIFETIME(AQPUnlockSubsystem, mUnlockedPlayerCustomizations);
	DOREPLIFETIME(AQPUnlockSubsystem, mPlayersWithCheckmark);
	DOREPLIFETIME(AQPUnlockSubsystem, mUnlockedCentralStorageUploadSlots);
	DOREPLIFETIME(AQPUnlockSubsystem, mUnlockedCentralStorageItemStackLimitIncrease);
	DOREPLIFETIME(AQPUnlockSubsystem, mUnlockedCentralStorageTimeToUploadDecrease);
}

// Rewards of purchased schematics

void AQPUnlockSubsystem::Init()
{
	if (AQPSchematicManager* const schematics = AQPSchematicManager::Get(GetWorld()))
	{
		schematics->PurchasedSchematicDelegate.AddUniqueDynamic(this, &AQPUnlockSubsystem::OnSchematicPurchased);
		schematics->PurchasedSchematicInstigatorDelegate.AddUniqueDynamic(
			this, &AQPUnlockSubsystem::OnSchematicPurchasedByPlayer);
	}
}

void AQPUnlockSubsystem::OnSchematicPurchased(TSubclassOf<UQPSchematic> purchasedSchematic)
{
	const AQPSchematicManager* const schematics = HasAuthority() ? AQPSchematicManager::Get(GetWorld()) : nullptr;
	if (!schematics || !schematics->CanGiveAccessToSchematic(purchasedSchematic))
	{
		return;
	}
	for (UQPUnlock* const unlock : UQPSchematic::GetUnlocks(purchasedSchematic))
	{
		if (unlock)
		{
			unlock->Unlock(this);
		}
	}
}

void AQPUnlockSubsystem::OnSchematicPurchasedByPlayer_Implementation(
	TSubclassOf<UQPSchematic> purchasedSchematic, AQPCharacterPlayer* purchaseInstigator)
{
	const TSubclassOf<UQPSchematic> checkmark = HasAuthority() ? UQPUnlockSettings::GetCheckmarkSchematicClass() : nullptr;
	const APlayerState* const player = purchaseInstigator ? purchaseInstigator->GetPlayerState() : nullptr;
	if (checkmark && player && purchasedSchematic && purchasedSchematic->IsChildOf(checkmark))
	{
		UnlockCheckmark(player->GetPlayerName());
	}
}

void AQPUnlockSubsystem::PostLoadGame_Implementation(int32, int32)
{
	WarnOfLoadedNulls(
		mScannableResources.RemoveAllSwap([](const auto& resource) { return !resource; }), TEXT("mScannableResources"));
	if (mScannableResourcesPairs.IsEmpty())
	{
		for (const TSubclassOf<UQPResourceDescriptor>& resource : mScannableResources)
		{
			UnlockScannableResource({resource, EResourceNodeType::Node});
		}
		mScannableResources.Empty();
	}
	mScannableResourcesPairs.RemoveAll([](const FScannableResourcePair& resource) { return !resource.ResourceDescriptor; });

	WarnOfLoadedNulls(mUnlockedEmotes.RemoveAllSwap([](const auto& emote) { return !emote; }), TEXT("mUnlockedEmotes"));
	mUnlockedTapes.RemoveAll([](const TSubclassOf<UQPTapeData>& tape) { return !tape; });
	mPlayersWithCheckmark.RemoveAll([](const FQPCheckmarkUnlockData& player) { return player.PlayerName.IsEmpty(); });

	// In a damaged save, these can be any number, and each player has an inventory with as many slots.
	constexpr int32 MostSlots = 10000;
	for (int32* const slots : {&mNumAdditionalInventorySlots, &mNumAdditionalArmEquipmentSlots,
			 &mUnlockedCentralStorageUploadSlots, &mNumTotalInventorySlots, &mNumTotalArmEquipmentSlots})
	{
		*slots = FMath::Min(*slots, MostSlots);
	}
	mLoaded = {Exchange(mNumAdditionalInventorySlots, 0), Exchange(mNumAdditionalArmEquipmentSlots, 0),
		Exchange(mUnlockedCentralStorageUploadSlots, 0), Exchange(mUnlockedCentralStorageItemStackLimitIncrease, 0),
		Exchange(mUnlockedCentralStorageTimeToUploadDecrease, 0.f)};
}

void AQPUnlockSubsystem::RestoreLoadedAmounts()
{
	const auto loaded = Exchange(mLoaded, {});
	UnlockInventorySlots(FMath::Max(0, loaded.InventorySlots - mNumAdditionalInventorySlots));
	UnlockArmEquipmentSlots(FMath::Max(0, loaded.ArmEquipmentSlots - mNumAdditionalArmEquipmentSlots));
	if (loaded.UploadSlots > mUnlockedCentralStorageUploadSlots)
	{
		UnlockCentralStorageUploadSlots(loaded.UploadSlots - mUnlockedCentralStorageUploadSlots);
	}
	if (loaded.ItemStackLimit > mUnlockedCentralStorageItemStackLimitIncrease)
	{
		UnlockCentralStorageItemStackLimit(loaded.ItemStackLimit - mUnlockedCentralStorageItemStackLimitIncrease);
	}
	if (loaded.TimeToUpload > mUnlockedCentralStorageTimeToUploadDecrease)
	{
		UnlockCentralStorageUploadSpeed(loaded.TimeToUpload - mUnlockedCentralStorageTimeToUploadDecrease);
	}
}

void AQPUnlockSubsystem::UnlockRecipe(TSubclassOf<UQPRecipe> recipe)
{
	if (AQPRecipeManager* const recipes = AQPRecipeManager::Get(GetWorld()))
	{
		recipes->AddAvailableRecipe(recipe);
	}
	MarkRecipeAsNew(recipe);
}

void AQPUnlockSubsystem::MarkRecipeAsNew(TSubclassOf<UQPRecipe> recipe)
{
	const AQPGameState* const gameState = recipe ? AQPGameState::Find(this) : nullptr;
	for (APlayerState* const player : gameState ? gameState->PlayerArray : TArray<TObjectPtr<APlayerState>>())
	{
		if (AQPPlayerState* const qpPlayer = Cast<AQPPlayerState>(player))
		{
			qpPlayer->AddNewRecipe(recipe);
		}
	}
}

void AQPUnlockSubsystem::UnlockInventorySlots(int32 numSlots)
{
	UnlockSlots(numSlots, UQPPlayerSettings::Get()->mDefaultPlayerInventorySlots, mNumAdditionalInventorySlots,
		mNumTotalInventorySlots, mOnUnlockedMoreInventorySlots);
}

void AQPUnlockSubsystem::UnlockArmEquipmentSlots(int32 numSlots)
{
	UnlockSlots(numSlots, UQPPlayerSettings::Get()->mDefaultArmEquipmentSlots, mNumAdditionalArmEquipmentSlots,
		mNumTotalArmEquipmentSlots, mOnUnlockedMoreArmsSlots);
}

void AQPUnlockSubsystem::UnlockSlots(
	int32 numSlots, int32 numDefault, int32& additional, int32& total, FOnUnlockedMoreSlots& event)
{
	const int32 sum = additional + numSlots;
	if (HasAuthority() && sum >= 1 && sum != additional)
	{
		additional = sum;
		total = FMath::Max(total, numDefault + sum);
		event.Broadcast(sum);
	}
}

void AQPUnlockSubsystem::UnlockMap()
{
	mIsMapUnlocked = true;
	OnMapUnlocked.Broadcast();
}

void AQPUnlockSubsystem::UnlockCustomizer()
{
	mIsCustomizerUnlocked = true;
	OnCustomizerUnlocked.Broadcast();
}

void AQPUnlockSubsystem::UnlockSAMIntensity(int32 intensity, bool force)
{
	mSAMIntensity = force ? intensity : FMath::Max(intensity, mSAMIntensity);
}

// Scanners

void AQPUnlockSubsystem::UnlockScannableResource(FScannableResourcePair resource)
{
	mScannableResourcesPairs.AddUnique(resource);
	mOnNewScannableObjectUnlocked.Broadcast(resource.ResourceDescriptor);
}

void AQPUnlockSubsystem::UnlockScannableObject(FScannableObjectData object)
{
	mScannableObjectData.AddUnique(object);
	mOnNewScannableObjectUnlocked.Broadcast(object.ItemDescriptor);
}

TArray<TSubclassOf<UQPResourceDescriptor>> AQPUnlockSubsystem::GetScannableResources() const
{
	TArray<TSubclassOf<UQPResourceDescriptor>> resources;
	for (const FScannableResourcePair& resource : mScannableResourcesPairs)
	{
		resources.AddUnique(resource.ResourceDescriptor);
	}
	return resources;
}

TArray<TSubclassOf<UQPItemDescriptor>> AQPUnlockSubsystem::GetScannableObjects(const UObject* scanner) const
{
	TArray<TSubclassOf<UQPItemDescriptor>> items;
	const auto isScanner = [scanner](const TSubclassOf<AActor>& type) { return type && scanner && scanner->IsA(type); };
	for (const FScannableObjectData& object : mScannableObjectData)
	{
		if (object.ActorsAllowedToScan.ContainsByPredicate(isScanner))
		{
			items.AddUnique(object.ItemDescriptor);
		}
	}
	return items;
}

// Emotes, tapes and player customizations

void AQPUnlockSubsystem::UnlockEmote(TSubclassOf<UQPEmote> emote)
{
	if (emote)
	{
		mUnlockedEmotes.AddUnique(emote);
	}
}

void AQPUnlockSubsystem::UnlockTape(TSubclassOf<UQPTapeData> tape)
{
	if (tape && !mUnlockedTapes.Contains(tape))
	{
		mUnlockedTapes.Add(tape);
		mOnNewTapeUnlocked.Broadcast(tape);
	}
}

void AQPUnlockSubsystem::UnlockPlayerCustomization(TSubclassOf<UQPPlayerCustomizationDesc> customization)
{
	if (customization && !mUnlockedPlayerCustomizations.Contains(customization))
	{
		mUnlockedPlayerCustomizations.Add(customization);
		mOnNewPlayerCustomizationUnlocked.Broadcast(customization);
	}
}

TArray<TSubclassOf<UQPPlayerCustomizationDesc>> AQPUnlockSubsystem::GetAllCustomizationsAvailable() const
{
	TArray<TSubclassOf<UQPSchematic>> schematics;
	if (const AQPSchematicManager* const manager = AQPSchematicManager::Get(GetWorld()))
	{
		manager->GetAllSchematicsOfType(ESchematicType::EST_Customization, schematics);
	}
	TArray<TSubclassOf<UQPPlayerCustomizationDesc>> customizations;
	for (const TSubclassOf<UQPSchematic>& schematic : schematics)
	{
		for (const UQPUnlock* const unlock : UQPSchematic::GetUnlocks(schematic))
		{
			if (const UQPUnlockCustomization* const looks = Cast<UQPUnlockCustomization>(unlock))
			{
				customizations.Append(looks->GetCustomizationDescriptors());
			}
		}
	}
	customizations.Sort([](const auto& a, const auto& b)
		{ return UQPItemDescriptor::GetMenuPriority(a) < UQPItemDescriptor::GetMenuPriority(b); });
	return customizations;
}

bool AQPUnlockSubsystem::IsCustomizationUnlockedForPlayer(
	TSubclassOf<UQPPlayerCustomizationDesc> customization, AQPPlayerController* playerController) const
{
	if (!IsValid(customization.Get()) || !playerController || !playerController->IsLocalController())
	{
		UE_LOG(LogFactory, Warning,
			TEXT("AQPUnlockSubsystem::IsCustomizationUnlockedForPlayer Invalid customization descriptor or player is not a local "
				 "controller"));
		return false;
	}
	return UQPPlayerCustomizationDesc::IsUnlockedByDefault(customization) ||
		   mUnlockedPlayerCustomizations.Contains(customization);
}

void AQPUnlockSubsystem::UnlockCheckmark(const FString& playerName)
{
	if (playerName.IsEmpty() || DoesPlayerHaveCheckmarkUnlocked(playerName))
	{
		return;
	}
	const auto isNamedAlike = [&playerName](const FQPCheckmarkUnlockData& player)
	{ return player.PlayerName.Equals(playerName, ESearchCase::IgnoreCase); };
	if (!mPlayersWithCheckmark.ContainsByPredicate(isNamedAlike))
	{
		mPlayersWithCheckmark.Add({playerName, FDateTime::Now()});
	}
	UpdatePlayerWidgets();
}

bool AQPUnlockSubsystem::DoesPlayerHaveCheckmarkUnlocked(const FString& playerName) const
{
	return mPlayersWithCheckmark.ContainsByPredicate([&playerName](const FQPCheckmarkUnlockData& player)
		{ return player.PlayerName.Equals(playerName, ESearchCase::CaseSensitive); });
}

void AQPUnlockSubsystem::UpdatePlayerWidgets() const
{
	for (AQPCharacterPlayer* const character : TActorRange<AQPCharacterPlayer>(GetWorld()))
	{
		const APlayerState* const player = character->GetPlayerState();
		if (player && DoesPlayerHaveCheckmarkUnlocked(player->GetPlayerName()))
		{
			character->UpdatePlayerNameWidget();
		}
	}
}

// Central storage

void AQPUnlockSubsystem::UnlockCentralStorageUploadSlots(int32 numSlots)
{
	if (HasAuthority())
	{
		mUnlockedCentralStorageUploadSlots += numSlots;
		mOnCentralStorageUploadSlotsUnlocked.Broadcast();
	}
}

int32 AQPUnlockSubsystem::GetCentralStorageNumUploadSlots() const
{
	return UQPPlayerSettings::Get()->mDefaultUploadSlots + mUnlockedCentralStorageUploadSlots;
}

void AQPUnlockSubsystem::UnlockCentralStorageItemStackLimit(int32 limitIncrease)
{
	if (HasAuthority())
	{
		mUnlockedCentralStorageItemStackLimitIncrease += limitIncrease;
		mOnCentralStorageItemStackLimitUnlocked.Broadcast();
	}
}

int32 AQPUnlockSubsystem::GetCentralStorageItemStackLimit() const
{
	return UQPCentralStorageSettings::Get()->mDefaultItemStackLimit + mUnlockedCentralStorageItemStackLimitIncrease;
}

void AQPUnlockSubsystem::UnlockCentralStorageUploadSpeed(float percentageDecrease)
{
	if (HasAuthority())
	{
		mUnlockedCentralStorageTimeToUploadDecrease += percentageDecrease;
		mOnCentralStorageUploadSpeedUnlocked.Broadcast();
	}
}

void AQPUnlockSubsystem::Cheat_SetCentralStorageUploadSpeed(float timeToUpload)
{
	const UQPCentralStorageSettings* const settings = UQPCentralStorageSettings::Get();
	if (HasAuthority() && settings->mDefaultTimeToUpload > 0.f)
	{
		const float decrease = (settings->mDefaultTimeToUpload - timeToUpload) / settings->mDefaultTimeToUpload * 100.f;
		mUnlockedCentralStorageTimeToUploadDecrease = FMath::Min(settings->mMaxTimeToUploadPercentageDecrease, decrease);
		mOnCentralStorageUploadSpeedUnlocked.Broadcast();
	}
}

float AQPUnlockSubsystem::GetCentralStorageTimeToUpload() const
{
	const UQPCentralStorageSettings* const settings = UQPCentralStorageSettings::Get();
	const float decrease =
		FMath::Min(settings->mMaxTimeToUploadPercentageDecrease, mUnlockedCentralStorageTimeToUploadDecrease) * 0.01f;
	return settings->mDefaultTimeToUpload * (1.f - decrease);
}
