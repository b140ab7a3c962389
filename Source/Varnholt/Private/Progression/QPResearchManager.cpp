#include "Progression/QPResearchManager.h"

#include "Character/QPCharacterPlayer.h"
#include "Engine/GameInstance.h"
#include "Engine/World.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Framework/QPGameplayEvents.h"
#include "Framework/QPGameState.h"
#include "GameFramework/PlayerController.h"
#include "Inventory/QPInventoryComponent.h"
#include "Net/Replication.h"
#include "Player/QPPlayerController.h"
#include "Progression/QPHardDrive.h"
#include "Progression/QPResearchManagerRemoteCallObject.h"
#include "Progression/QPSchematicManager.h"
#include "SignalrySubsystem.h"
#include "TimerManager.h"
#include "VarnholtLog.h"

AQPResearchManager* AQPResearchManager::Get(const UWorld* world)
{
	const AQPGameState* const state = AQPGameState::Find(world);
	return state ? state->GetResearchManager() : nullptr;
}

AQPResearchManager* AQPResearchManager::Get(const UObject* worldContext)
{
	const AQPGameState* const state = AQPGameState::Find(worldContext);
	return state ? state->GetResearchManager() : nullptr;
}

void AQPResearchManager::PreInitializeComponents()
{
	Super::PreInitializeComponents();
	if (HasAuthority())
	{
		PopulateResearchTreeList();
	}
}

void AQPResearchManager::BeginPlay()
{
	Super::BeginPlay();
	AQPSchematicManager* const schematics = HasAuthority() ? AQPSchematicManager::Get(GetWorld()) : nullptr;
	if (schematics)
	{
		schematics->PurchasedSchematicDelegate.AddUniqueDynamic(this, &AQPResearchManager::UpdateCanRerollHardDrive);
		UpdateCanRerollHardDrive(nullptr);
		// Checks the trees regularly, because their dependencies include purchases, buildings and much else. Trees without dependencies are
		// unlocked immediately.
		constexpr float SecondsBetweenLooks = 1.f;
		UpdateUnlockedResearchTrees();
		FTimerHandle timer;
		GetWorldTimerManager().SetTimer(timer, this, &AQPResearchManager::UpdateUnlockedResearchTrees, SecondsBetweenLooks, true);
	}
}

double AQPResearchManager::GetServerTime() const
{
	const AQPGameState* const state = AQPGameState::Find(GetWorld());
	return state ? state->GetServerWorldTimeSeconds() : 0.;
}

// Research state

const FResearchTime* AQPResearchManager::FindOngoing(TSubclassOf<UQPSchematic> schematic) const
{
	return mOngoingResearch.FindByPredicate(
		[schematic](const FResearchTime& research) { return research.ResearchData.Schematic == schematic; });
}

const FResearchData* AQPResearchManager::FindCompleted(TSubclassOf<UQPSchematic> schematic) const
{
	return mCompletedResearch.FindByPredicate(
		[schematic](const FResearchData& research) { return schematic && research.Schematic == schematic; });
}

EResearchState AQPResearchManager::GetCurrentResearchState() const
{
	return IsAnyResearchBeingConducted() ? EResearchState::ERS_Researching : EResearchState::ERS_NotResearching;
}

TSubclassOf<UQPSchematic> AQPResearchManager::GetResearchBeingConducted() const
{
	const FResearchTime* const running = mOngoingResearch.FindByPredicate(
		[now = GetServerTime()](const FResearchTime& research) { return research.EndTime >= now; });
	return running ? running->ResearchData.Schematic : nullptr;
}

bool AQPResearchManager::IsResearchBeingConducted(TSubclassOf<UQPSchematic> schematic) const
{
	const FResearchTime* const research = FindOngoing(schematic);
	return research && research->EndTime >= GetServerTime();
}

float AQPResearchManager::GetOngoingResearchTimeLeft(TSubclassOf<UQPSchematic> schematic) const
{
	const FResearchTime* const research = schematic ? FindOngoing(schematic) : nullptr;
	return research ? float(research->EndTime - GetServerTime()) : -1.f;
}

void AQPResearchManager::GetAllCompletedResearch(TArray<TSubclassOf<UQPSchematic>>& out_schematics) const
{
	for (const FResearchData& research : mCompletedResearch)
	{
		out_schematics.Add(research.Schematic);
	}
}

void AQPResearchManager::GetPendingRewards(
	TSubclassOf<UQPSchematic> schematic, TArray<TSubclassOf<UQPSchematic>>& out_rewards) const
{
	if (const FResearchData* const research = FindCompleted(schematic))
	{
		out_rewards.Append(research->PendingRewards);
	}
}

TSubclassOf<UQPResearchTree> AQPResearchManager::GetInitiatingResearchTree(TSubclassOf<UQPSchematic> schematic) const
{
	const FResearchTime* const ongoing = FindOngoing(schematic);
	const FResearchData* const research = ongoing ? &ongoing->ResearchData : FindCompleted(schematic);
	return research ? research->InitiatingResearchTree : nullptr;
}

// Starting research

bool AQPResearchManager::CanResearchBeInitiated(TSubclassOf<UQPSchematic> schematic) const
{
	if (!schematic)
	{
		return false;
	}
	if (UQPSchematic::GetType(schematic) == ESchematicType::EST_HardDrive)
	{
		return mCanRerollHardDrives;
	}
	// Research from a tree whose season is over cannot be claimed now, so it does not block other research.
	const auto canBeClaimed = [this](const FResearchData& research)
	{ return !research.InitiatingResearchTree || mAvailableResearchTrees.Contains(research.InitiatingResearchTree); };
	return mCanConductMultipleResearch || (mOngoingResearch.IsEmpty() && !mCompletedResearch.ContainsByPredicate(canBeClaimed));
}

bool AQPResearchManager::CanAffordResearch(UQPInventoryComponent* playerInventory, TSubclassOf<UQPSchematic> schematic) const
{
	return playerInventory && schematic &&
		   !UQPSchematic::GetCost(schematic).ContainsByPredicate(
			   [playerInventory](const FItemAmount& cost) { return !playerInventory->HasItems(cost.ItemClass, cost.Amount); });
}

bool AQPResearchManager::PayForResearch(UQPInventoryComponent* playerInventory, TSubclassOf<UQPSchematic> schematic) const
{
	if (!CanAffordResearch(playerInventory, schematic))
	{
		return false;
	}
	for (const FItemAmount& cost : UQPSchematic::GetCost(schematic))
	{
		playerInventory->Remove(cost.ItemClass, cost.Amount);
	}
	return true;
}

void AQPResearchManager::InitiateResearch(
	APlayerController* playerController, TSubclassOf<UQPSchematic> schematic, TSubclassOf<UQPResearchTree> initiatingResearchTree)
{
	if (!playerController || !schematic)
	{
		return;
	}
	if (!HasAuthority())
	{
		if (UQPResearchManagerRemoteCallObject* const calls = UQPResearchManagerRemoteCallObject::Get(playerController))
		{
			calls->Server_InitiateResearch(playerController, schematic, initiatingResearchTree);
		}
		return;
	}
	const ESchematicType type = UQPSchematic::GetType(schematic);
	const bool isDrive = type == ESchematicType::EST_HardDrive;
	const AQPSchematicManager* const schematics = AQPSchematicManager::Get(GetWorld());
	AQPCharacterPlayer* const character = AQPCharacterPlayer::FindBody(playerController->GetPawn());
	if ((!isDrive && type != ESchematicType::EST_MAM) || !CanResearchBeInitiated(schematic) || !character || !schematics)
	{
		return;
	}
	// Refuses research that would give the player nothing. Hard drives can be researched repeatedly.
	const bool canHave = isDrive || (schematics->CanGive(schematic, character) && !schematics->IsSchematicPurchased(schematic) &&
										!IsResearchComplete(schematic));
	if (canHave && !FindOngoing(schematic) && PayForResearch(character->GetInventory(), schematic))
	{
		StartResearch(playerController, schematic, initiatingResearchTree);
	}
}

void AQPResearchManager::StartResearch(
	APlayerController* playerController, TSubclassOf<UQPSchematic> schematic, TSubclassOf<UQPResearchTree> initiatingResearchTree)
{
	FResearchData data{schematic, initiatingResearchTree};
	GeneratePendingReward(playerController, data);
	const float seconds = UQPSchematic::GetTimeToComplete(schematic);
	BeginOngoing(data, seconds);
	if (!data.PendingRewards.IsEmpty())
	{
		// The new rewards are reserved for this hard drive. Rerolling others may now be impossible.
		UpdateCanRerollHardDrive(nullptr);
	}
	if (seconds > 0.f)
	{
		ResearchStateChangedDelegate.Broadcast(EResearchState::ERS_Researching);
		ResearchStartedDelegate.Broadcast(schematic);
	}
}

void AQPResearchManager::BeginOngoing(const FResearchData& data, float seconds)
{
	FResearchTime& research = mOngoingResearch.AddDefaulted_GetRef();
	research.ResearchData = data;
	research.EndTime = GetServerTime() + FMath::Max(seconds, 0.f);
	if (seconds > 0.f)
	{
		GetWorldTimerManager().SetTimer(research.TimerHandle,
			FTimerDelegate::CreateUObject(this, &AQPResearchManager::OnResearchTimerComplete, data.Schematic), seconds);
	}
	else
	{
		OnResearchTimerComplete(data.Schematic);
	}
}

// Completing and claiming research

void AQPResearchManager::OnResearchTimerComplete(TSubclassOf<UQPSchematic> schematic)
{
	const int32 index = mOngoingResearch.IndexOfByPredicate(
		[schematic](const FResearchTime& research) { return research.ResearchData.Schematic == schematic; });
	if (index == INDEX_NONE)
	{
		return;
	}
	GetWorldTimerManager().ClearTimer(mOngoingResearch[index].TimerHandle);
	const FResearchData research = mOngoingResearch[index].ResearchData;
	mOngoingResearch.RemoveAt(index);
	mCompletedResearch.Add(research);
	ResearchStateChangedDelegate.Broadcast(GetCurrentResearchState());
	Multicast_ResearchCompleted(schematic);
	TellOfFinishedTrees(research);
}

void AQPResearchManager::Multicast_ResearchCompleted_Implementation(TSubclassOf<UQPSchematic> research)
{
	ResearchCompletedDelegate.Broadcast(research);
}

void AQPResearchManager::TellOfFinishedTrees(const FResearchData& research)
{
	if (!IsTreeFullyResearched(this, research.InitiatingResearchTree, research.Schematic))
	{
		return;
	}
	const TArray<APlayerController*> players(UQPBlueprintFunctionLibrary::GetAllPlayerControllersInSession(this));
	if (UQPSchematic::GetType(research.Schematic) != ESchematicType::EST_HardDrive)
	{
		USignalrySubsystem::Tell(GetGameInstance(), QPGameplayEvents::FinishedResearchTree, players);
	}
	if (!mAvailableResearchTrees.ContainsByPredicate(
			[&](TSubclassOf<UQPResearchTree> tree) { return !IsTreeFullyResearched(this, tree, research.Schematic); }))
	{
		USignalrySubsystem::Tell(GetGameInstance(), QPGameplayEvents::FinishedAllResearchTrees, players);
	}
}

void AQPResearchManager::ClaimResearchResults(APlayerController* playerController, TSubclassOf<UQPSchematic> schematic)
{
	if (!playerController || !schematic)
	{
		return;
	}
	if (!HasAuthority())
	{
		if (UQPResearchManagerRemoteCallObject* const calls = UQPResearchManagerRemoteCallObject::Get(playerController))
		{
			calls->Server_ClaimResearchResults(playerController, schematic);
		}
		return;
	}
	AQPSchematicManager* const schematics = AQPSchematicManager::Get(GetWorld());
	AQPCharacterPlayer* const character = AQPCharacterPlayer::FindBody(playerController->GetPawn());
	if (!schematics || !character || !IsResearchComplete(schematic))
	{
		return;
	}
	if (UQPSchematic::GetType(schematic) == ESchematicType::EST_HardDrive)
	{
		// Removes only one of the entries with this schematic, because all hard drives share the same schematic.
		ProcessCompletedHardDriveResearch(schematic);
	}
	else
	{
		mCompletedResearch.RemoveAll([schematic](const FResearchData& research) { return research.Schematic == schematic; });
	}
	if (!schematics->IsSchematicPurchased(schematic))
	{
		schematics->GiveAccessToSchematic(schematic, character);
		NetMulticast_OnResearchResultClaimed(schematic);
	}
}

void AQPResearchManager::NetMulticast_OnResearchResultClaimed_Implementation(TSubclassOf<UQPSchematic> schematic)
{
	ResearchResultsClaimedDelegate.Broadcast(schematic);
}

// Saving and replication

void AQPResearchManager::PreSaveGame_Implementation(int32, int32)
{
	mSavedOngoingResearch = mOngoingResearch;
	for (FResearchTime& research : mSavedOngoingResearch)
	{
		research.TimerHandle = FTimerHandle();
		research.ResearchCompleteTimestamp = float(research.EndTime - GetServerTime());
	}
}

void AQPResearchManager::PostLoadGame_Implementation(int32, int32)
{
	WarnOfLoadedNulls(mCompletedResearch.RemoveAll([](const FResearchData& research) { return !research.Schematic; }),
		TEXT("mCompletedResearch"));
	WarnOfLoadedNulls(
		mSavedOngoingResearch.RemoveAll([](const FResearchTime& research) { return !research.ResearchData.Schematic; }),
		TEXT("mSavedOngoingResearch"));
	WarnOfLoadedNulls(mUnlockedResearchTrees.RemoveAll([](TSubclassOf<UQPResearchTree> tree) { return !tree; }),
		TEXT("mUnlockedResearchTrees"));
	// Waits until the next tick, because the schematic manager may be loaded after this manager.
	GetWorldTimerManager().SetTimerForNextTick(this, &AQPResearchManager::ReplaceLostRewards);
	for (const FResearchTime& research : mSavedOngoingResearch)
	{
		BeginOngoing(research.ResearchData, research.ResearchCompleteTimestamp);
	}
	UpdateUnlockedResearchTrees();
}

void AQPResearchManager::OnRep_OngoingResearch()
{
	ResearchStateChangedDelegate.Broadcast(GetCurrentResearchState());
}

void AQPResearchManager::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPResearchManager, mAvailableResearchTrees);
	DOREPLIFETIME(AQPResearchManager, mUnlockedResearchTrees);
	DOREPLIFETIME(AQPResearchManager, mCompletedResearch);
	DOREPLIFETIME(AQPResearchManager, mOngoingResearch);
	DOREPLIFETIME(AQPResearchManager, mIsActivated);
	DOREPLIFETIME_CONDITION(AQPResearchManager, mUnclaimedHardDriveData, COND_InitialOnly);
	DOREPLIFETIME(AQPResearchManager, mCanRerollHardDrives);
}
