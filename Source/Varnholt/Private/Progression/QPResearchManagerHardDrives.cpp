// Hard drives: the schematics that they offer, and the choice of the players

#include "Character/QPCharacterPlayer.h"
#include "DJSONObject.h"
#include "Engine/GameInstance.h"
#include "Engine/World.h"
#include "Framework/QPGameInstance.h"
#include "Framework/QPGameplayEvents.h"
#include "Inventory/QPInventoryComponent.h"
#include "Items/QPItemPickup_Spawnable.h"
#include "Metrovane.h"
#include "Player/QPPlayerController.h"
#include "Progression/QPHardDrive.h"
#include "Progression/QPHardDriveSettings.h"
#include "Progression/QPResearchManager.h"
#include "Progression/QPResearchManagerRemoteCallObject.h"
#include "Progression/QPResearchSettings.h"
#include "Progression/QPSchematicManager.h"
#include "Progression/QPUnlocks.h"
#include "Recipes/QPRecipe.h"
#include "Settings/QPGlobalSettings.h"
#include "SignalrySubsystem.h"
#include "VarnholtLog.h"

using FSchematics = TArray<TSubclassOf<UQPSchematic>>;

FHardDriveData* AQPResearchManager::FindHardDrive(int32 hardDriveID)
{
	return mUnclaimedHardDriveData.FindByPredicate(
		[hardDriveID](const FHardDriveData& drive) { return hardDriveID != INDEX_NONE && drive.HardDriveID == hardDriveID; });
}

// Schematics that hard drives offer

/** Moves randomly chosen schematics from `from` to out_drawn, until out_drawn contains upTo schematics, or `from` is empty. */
static void Draw(FSchematics& from, int32 upTo, FSchematics& out_drawn)
{
	while (out_drawn.Num() < upTo && !from.IsEmpty())
	{
		const int32 index = FMath::RandRange(0, from.Num() - 1);
		out_drawn.Add(from[index]);
		from.RemoveAt(index);
	}
}

bool AQPResearchManager::GetAvailableAlternateSchematics(
	FSchematics schematicsToExclude, int32 numSchematics, FSchematics& out_schematics) const
{
	const AQPSchematicManager* const manager = AQPSchematicManager::Get(GetWorld());
	if (!manager)
	{
		return false;
	}
	// Excludes the schematics that other hard drives already offer.
	TSet<TSubclassOf<UQPSchematic>> taken(schematicsToExclude);
	for (const FHardDriveData& drive : mUnclaimedHardDriveData)
	{
		taken.Append(drive.PendingRewards);
	}
	for (const FResearchData& research : mCompletedResearch)
	{
		taken.Append(research.PendingRewards);
	}
	for (const FResearchTime& research : mOngoingResearch)
	{
		taken.Append(research.ResearchData.PendingRewards);
	}
	FSchematics candidates;
	manager->GetAvailableNonPurchasedSchematicsOfTypes({ESchematicType::EST_Alternate}, candidates);
	candidates.RemoveAll([&taken](TSubclassOf<UQPSchematic> schematic) { return taken.Contains(schematic); });
	if (candidates.IsEmpty())
	{
		return false;
	}
	FSchematics drawn;
	Draw(candidates, numSchematics, drawn);
	Draw(schematicsToExclude, numSchematics, drawn);
	out_schematics.Append(drawn);
	return true;
}

void AQPResearchManager::UpdateCanRerollHardDrive(TSubclassOf<UQPSchematic>)
{
	FSchematics drawn;
	mCanRerollHardDrives = GetAvailableAlternateSchematics({}, UQPResearchSettings::Get()->mNumSchematicsPerHardDrive, drawn);
}

void AQPResearchManager::GeneratePendingReward(APlayerController* playerController, FResearchData& researchData)
{
	if (UQPSchematic::GetType(researchData.Schematic) != ESchematicType::EST_HardDrive ||
		GetAvailableAlternateSchematics({}, UQPResearchSettings::Get()->mNumSchematicsPerHardDrive, researchData.PendingRewards))
	{
		return;
	}
	if (AQPCharacterPlayer* const character =
			playerController ? AQPCharacterPlayer::FindBody(playerController->GetPawn()) : nullptr)
	{
		GiveHardDriveToPlayer(character);
	}
}

void AQPResearchManager::GiveHardDriveToPlayer(AQPCharacterPlayer* character)
{
	const FItemAmount item = UQPGlobalSettings::GetHardDriveSettingsCDO()->GetFallbackReturnItem();
	const TArray<FInventoryStack> stacks = {FInventoryStack(item.Amount, item.ItemClass)};
	if (character->GetInventory()->HasEnoughSpaceForStacks(stacks))
	{
		character->GetInventory()->AddStacks(stacks);
		return;
	}
	TArray<AQPItemPickup_Spawnable*> drops;
	AQPItemPickup_Spawnable::CreateItemDropsInCylinder(character, stacks, character->GetInventoryDropLocation(), 1.f, {}, drops);
}

void AQPResearchManager::ReplaceLostRewards()
{
	const auto replace = [this](FSchematics& rewards)
	{
		const bool hasLost = rewards.RemoveAll([](TSubclassOf<UQPSchematic> schematic) { return !schematic; }) > 0;
		return !hasLost || !rewards.IsEmpty() ||
			   GetAvailableAlternateSchematics({}, UQPResearchSettings::Get()->mNumSchematicsPerHardDrive, rewards);
	};
	for (FResearchData& research : mCompletedResearch)
	{
		replace(research.PendingRewards);
	}
	const int32 numEmpty =
		mUnclaimedHardDriveData.RemoveAll([&replace](FHardDriveData& drive) { return !replace(drive.PendingRewards); });
	UE_CLOG(numEmpty > 0, LogSave, Warning, TEXT("%d hard drives held only what the game has no more, and are gone"), numEmpty);
	UpdateCanRerollHardDrive(nullptr);
}

// Researched hard drives

void AQPResearchManager::ProcessCompletedHardDriveResearch(TSubclassOf<UQPSchematic> schematic)
{
	const int32 index = mCompletedResearch.IndexOfByPredicate(
		[schematic](const FResearchData& research) { return research.Schematic == schematic; });
	if (index == INDEX_NONE)
	{
		return;
	}
	const FSchematics rewards = mCompletedResearch[index].PendingRewards;
	mCompletedResearch.RemoveAt(index);
	NetMulticast_AddHardDrive(++mLastUsedHardDriveID, rewards);
	UpdateCanRerollHardDrive(nullptr);
}

void AQPResearchManager::NetMulticast_AddHardDrive_Implementation(int32 hardDriveID, const FSchematics& schematics)
{
	// A client that has just joined may already have received this hard drive by replication.
	if (!FindHardDrive(hardDriveID))
	{
		mUnclaimedHardDriveData.Add({hardDriveID, schematics});
	}
	OnUnclaimedHardDrivesUpdated.Broadcast();
}

void AQPResearchManager::GetUnclaimedHardDrives(TArray<UQPHardDrive*>& out_HardDrives)
{
	for (FHardDriveData& drive : mUnclaimedHardDriveData)
	{
		if (!drive.HardDrive)
		{
			drive.HardDrive = AddHardDriveObject(drive.HardDriveID);
		}
		out_HardDrives.Add(drive.HardDrive);
	}
}

UQPHardDrive* AQPResearchManager::AddHardDriveObject(int32 hardDriveID)
{
	const FString name = FString::Printf(TEXT("HardDrive_%d"), hardDriveID);
	UQPHardDrive* const drive = NewObject<UQPHardDrive>(this, UQPHardDrive::StaticClass(), *name);
	drive->mHardDriveID = hardDriveID;
	return drive;
}

void AQPResearchManager::GetPendingRewardsForHardDrive(int32 hardDriveID, FSchematics& out_rewards) const
{
	if (const FHardDriveData* const drive = FindHardDrive(hardDriveID))
	{
		out_rewards.Append(drive->PendingRewards);
	}
}

// Choosing a schematic from a researched hard drive

void AQPResearchManager::ClaimHardDrive(
	APlayerController* playerController, const UQPHardDrive* hardDrive, TSubclassOf<UQPSchematic> schematic)
{
	if (!playerController || !hardDrive || !schematic)
	{
		return;
	}
	if (!FindHardDrive(hardDrive->mHardDriveID))
	{
		UE_LOG(LogGame, Error, TEXT("HardDrive was already claimed"));
		return;
	}
	if (HasAuthority())
	{
		Internal_ClaimHardDrive(playerController, hardDrive->mHardDriveID, schematic);
	}
	else if (UQPResearchManagerRemoteCallObject* const calls = UQPResearchManagerRemoteCallObject::Get(playerController))
	{
		FSchematics choices;
		hardDrive->GetSchematics(choices);
		calls->Server_ClaimHardDrive(playerController, hardDrive->mHardDriveID, choices, schematic);
	}
}

void AQPResearchManager::Internal_ClaimHardDrive(
	APlayerController* playerController, int32 hardDriveID, TSubclassOf<UQPSchematic> chosenSchematic)
{
	const FHardDriveData* const drive = FindHardDrive(hardDriveID);
	AQPSchematicManager* const schematics = AQPSchematicManager::Get(GetWorld());
	if (!playerController || !drive || !schematics || !chosenSchematic || !drive->PendingRewards.Contains(chosenSchematic))
	{
		return;
	}
	AQPCharacterPlayer* const character = AQPCharacterPlayer::FindBody(playerController->GetPawn());
	if (!schematics->CanGive(chosenSchematic, character) && !schematics->IsSchematicPurchased(chosenSchematic))
	{
		// Keeps the hard drive, so that the player can choose another schematic.
		return;
	}
	SubmitResearchCompletedTelemetry(drive->PendingRewards, chosenSchematic);
	schematics->GiveAccessToSchematic(chosenSchematic, character);
	NetMulticast_ClaimHardDrive(hardDriveID, chosenSchematic);
	USignalrySubsystem::Tell(GetGameInstance(), QPGameplayEvents::AlternativeRecipeUnlocked, {playerController});
	// Schematics that were not chosen can be offered again, so another reroll may be possible now.
	UpdateCanRerollHardDrive(nullptr);
}

void AQPResearchManager::NetMulticast_ClaimHardDrive_Implementation(int32 hardDriveID, TSubclassOf<UQPSchematic> schematic)
{
	const FHardDriveData* const drive = FindHardDrive(hardDriveID);
	if (UQPHardDrive* const shown = drive ? drive->HardDrive.Get() : nullptr)
	{
		shown->mOnSchematicClaimed.Broadcast(schematic);
	}
	mUnclaimedHardDriveData.RemoveAll(
		[hardDriveID](const FHardDriveData& candidate) { return candidate.HardDriveID == hardDriveID; });
}

// Replacing the offered schematics with others (reroll)

bool AQPResearchManager::HasRerollsLeftForHardDrive(int32 hardDriveID) const
{
	const FHardDriveData* const drive = FindHardDrive(hardDriveID);
	return drive && drive->PendingRewardsRerollsExecuted < UQPResearchSettings::Get()->mNumRerollsPerHardDrive;
}

void AQPResearchManager::RerollHardDriveRewards(APlayerController* playerController, int32 hardDriveID)
{
	if (!playerController)
	{
		return;
	}
	if (!HasAuthority())
	{
		if (UQPResearchManagerRemoteCallObject* const calls = UQPResearchManagerRemoteCallObject::Get(playerController))
		{
			calls->Server_RerollHardDriveRewards(playerController, hardDriveID);
		}
		return;
	}
	FSchematics others;
	if (HasRerollsLeftForHardDrive(hardDriveID) && GetAvailableAlternateSchematics(FindHardDrive(hardDriveID)->PendingRewards,
													   UQPResearchSettings::Get()->mNumSchematicsPerHardDrive, others))
	{
		NetMulticast_RerollHardDrive(hardDriveID, others);
	}
}

void AQPResearchManager::NetMulticast_RerollHardDrive_Implementation(int32 hardDriveID, const FSchematics& newSchematics)
{
	if (FHardDriveData* const drive = FindHardDrive(hardDriveID))
	{
		++drive->PendingRewardsRerollsExecuted;
		drive->PendingRewards = newSchematics;
		if (drive->HardDrive)
		{
			drive->HardDrive->mOnSchematicsGenerated.Broadcast(newSchematics);
		}
	}
}

void AQPResearchManager::SubmitResearchCompletedTelemetry(
	const FSchematics& schematics, TSubclassOf<UQPSchematic> chosenSchematic) const
{
	UMetrovane* const telemetry = UQPGameInstance::GetTelemetryInstanceFromWorld(GetWorld());
	UDJSONObject* const event = telemetry ? UDJSONObject::CreateJSONObject(GetWorld()) : nullptr;
	if (!event)
	{
		return;
	}
	TArray<FString> chosen, products, rejected;
	for (const TSubclassOf<UQPSchematic>& schematic : schematics)
	{
		for (const UQPUnlock* const unlock : UQPSchematic::GetUnlocks(schematic))
		{
			const UQPUnlockRecipe* const recipes = Cast<UQPUnlockRecipe>(unlock);
			for (const TSubclassOf<UQPRecipe>& recipe :
				recipes ? recipes->GetRecipesToUnlock() : TArray<TSubclassOf<UQPRecipe>>())
			{
				(schematic == chosenSchematic ? chosen : rejected).Add(recipe->GetName());
				for (const FItemAmount& product :
					schematic == chosenSchematic ? UQPRecipe::GetProducts(recipe) : TArray<FItemAmount>())
				{
					products.Add(GetNameSafe(product.ItemClass));
				}
			}
		}
	}
	event->AddStringField(TEXT("recipe_ids"), FString::Join(chosen, TEXT(",")));
	event->AddStringField(TEXT("ar_types"), FString::Join(products, TEXT(",")));
	event->AddStringField(TEXT("rejected_options"), FString::Join(rejected, TEXT(",")));
	telemetry->SubmitJSONObject(TEXT("ar_chosen"), event);
	event->MarkAsGarbage();
}

// UQPHardDrive

void UQPHardDrive::GetSchematics(FSchematics& out_schematics) const
{
	if (const AQPResearchManager* const manager = AQPResearchManager::Get(GetWorld()))
	{
		manager->GetPendingRewardsForHardDrive(mHardDriveID, out_schematics);
	}
}

bool UQPHardDrive::HasReroll() const
{
	const AQPResearchManager* const manager = AQPResearchManager::Get(GetWorld());
	return manager && manager->HasRerollsLeftForHardDrive(mHardDriveID);
}

bool UQPHardDrive::CanReroll() const
{
	const AQPResearchManager* const manager = AQPResearchManager::Get(GetWorld());
	return manager && manager->CanRerollHardDrives();
}

void UQPHardDrive::Reroll(APlayerController* playerController)
{
	AQPResearchManager* const manager = AQPResearchManager::Get(GetWorld());
	if (playerController && manager && HasReroll() && CanReroll())
	{
		manager->RerollHardDriveRewards(playerController, mHardDriveID);
	}
}

void UQPHardDrive::ClaimSchematic(APlayerController* playerController, TSubclassOf<UQPSchematic> schematic)
{
	AQPResearchManager* const manager = AQPResearchManager::Get(GetWorld());
	if (playerController && schematic && manager)
	{
		manager->ClaimHardDrive(playerController, this, schematic);
	}
}
