#include "Progression/QPStorySubsystem.h"

#include "Character/QPCharacterPlayer.h"
#include "Engine/World.h"
#include "Framework/QPGameState.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPHUD.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Progression/QPAvailabilityDependencies.h"
#include "Progression/QPGamePhaseManager.h"
#include "Progression/QPMessage.h"
#include "Progression/QPOnboardingStep.h"
#include "Progression/QPResourceSinkSubsystem.h"
#include "Progression/QPSchematicManager.h"
#include "Progression/QPStatisticsSubsystem.h"
#include "Progression/QPStorySubsystemRemoteCallObject.h"
#include "Progression/QPTutorialIntroManager.h"
#include "TimerManager.h"
#include "VarnholtLog.h"

AQPStorySubsystem* AQPStorySubsystem::Get(const UWorld* world)
{
	const AQPGameState* const state = AQPGameState::Find(world);
	return state ? state->GetStorySubsystem() : nullptr;
}

AQPStorySubsystem* AQPStorySubsystem::Get(const UObject* worldContext)
{
	const AQPGameState* const state = AQPGameState::Find(worldContext);
	return state ? state->GetStorySubsystem() : nullptr;
}

void AQPStorySubsystem::BeginPlay()
{
	Super::BeginPlay();
	SetupDelegates();
	for (UQPMessage* const message : UQPMessage::GetAllMessageAssets())
	{
		mAllMessages.Add(message);
	}
}

void AQPStorySubsystem::SetupDelegates()
{
	if (!HasAuthority())
	{
		return;
	}
	const AQPGameState* const state = AQPGameState::Find(GetWorld());
	if (!state || !state->AreClientSubsystemsValid())
	{
		GetWorldTimerManager().SetTimerForNextTick(FTimerDelegate::CreateUObject(this, &AQPStorySubsystem::SetupDelegates));
		return;
	}
	AQPTutorialIntroManager* const intro = AQPTutorialIntroManager::Get(this);
	if (intro && !intro->GetIsTutorialCompleted())
	{
		intro->mOnOnboardingStepUpdated.AddUniqueDynamic(this, &AQPStorySubsystem::OnOnboardingStepUpdated);
	}
	if (AQPSchematicManager* const schematics = AQPSchematicManager::Get(GetWorld()))
	{
		schematics->PurchasedSchematicsInstigatorDelegate.AddUniqueDynamic(this, &AQPStorySubsystem::OnSchematicsPurchased);
	}
	if (AQPGamePhaseManager* const phases = AQPGamePhaseManager::Get(GetWorld()))
	{
		phases->mOnCurrentGamePhaseUpdated.AddUniqueDynamic(this, &AQPStorySubsystem::OnGamePhaseChanged);
		phases->mOnGameCompleted.AddUniqueDynamic(this, &AQPStorySubsystem::OnGameCompleted);
	}
	if (AQPStatisticsSubsystem* const statistics = AQPStatisticsSubsystem::Get(GetWorld()))
	{
		statistics->mOnItemPickedUp.AddUObject(this, &AQPStorySubsystem::OnItemPickuped);
		statistics->mOnItemManuallyCrafted.AddUObject(this, &AQPStorySubsystem::OnItemManuallyCrafted);
		statistics->mOnActorBuilt.AddUObject(this, &AQPStorySubsystem::OnBuildingBuilt);
		statistics->mOnActorDismantled.AddUObject(this, &AQPStorySubsystem::OnBuildingDismantled);
	}
	if (AQPResourceSinkSubsystem* const sink = AQPResourceSinkSubsystem::Get(GetWorld()))
	{
		sink->mOnItemFailedToSink.AddUObject(this, &AQPStorySubsystem::OnFirstItemSinkFailure);
	}
}

// Events on the server

template <typename DependencyType, typename Predicate>
void AQPStorySubsystem::PlayTriggered(AQPPlayerState* instigator, Predicate&& fits)
{
	TArray<UQPMessage*> messages;
	for (UQPMessage* const message : mAllMessages)
	{
		const DependencyType* const trigger = Cast<DependencyType>(message->mTrigger.Get());
		if (trigger && fits(*trigger))
		{
			messages.Add(message);
		}
	}
	TryPlayMessages(messages, instigator);
}

/** Finds the first entry whose key is `type` or a base class. Returns true if its value equals `count`. */
template <typename T>
static bool HasExactCount(const TMap<TSubclassOf<T>, int32>& counts, TSubclassOf<T> type, int64 count)
{
	for (const auto& [known, wanted] : counts)
	{
		if (known && type && type->IsChildOf(known))
		{
			return wanted == count;
		}
	}
	return false;
}

void AQPStorySubsystem::OnOnboardingStepUpdated(UQPOnboardingStep* onboardingStep)
{
	UE_LOG(LogNarrative, VeryVerbose, TEXT("AQPStorySubsystem::OnOnboardingStepUpdated() Triggered - %s"),
		*GetFullNameSafe(onboardingStep));
	PlayTriggered<UQPCurrentOnboardingStepDependency>(nullptr,
		[onboardingStep](const auto& trigger) { return onboardingStep && trigger.GetOnboardingStep() == onboardingStep; });
}

void AQPStorySubsystem::OnSchematicsPurchased(
	const TArray<TSubclassOf<UQPSchematic>>& schematics, AQPCharacterPlayer* purchaseInstigator)
{
	UE_LOG(LogNarrative, VeryVerbose, TEXT("AQPStorySubsystem::OnSchematicsPurchased() Triggered - %s, %s"),
		*GetFullNameSafe(purchaseInstigator),
		*FString::JoinBy(schematics, TEXT(", "), [](TSubclassOf<UQPSchematic> schematic) { return GetNameSafe(schematic); }));
	const double now = GetWorld()->GetTimeSeconds();
	for (const TSubclassOf<UQPSchematic>& schematic : schematics)
	{
		mSchematicPurchaseHistory.FindOrAdd(UQPSchematic::GetType(schematic)).Add(now);
	}
	AQPPlayerState* const player = purchaseInstigator ? purchaseInstigator->GetPlayerState<AQPPlayerState>() : nullptr;
	PlayTriggered<UQPSchematicPurchasedDependency>(player,
		[&](const auto& trigger)
		{
			TArray<TSubclassOf<UQPSchematic>> awaited;
			trigger.GetSchematics(awaited);
			return schematics.ContainsByPredicate([&](const auto& schematic) { return awaited.Contains(schematic); }) &&
				   trigger.AreDependenciesMet(this);
		});
	PlayTriggered<UQPSchematicTypeDependency>(
		player, [&](const auto& trigger) { return trigger.DoesSchematicsMatchDependency(schematics); });
	PlayTriggered<UQPSchematicSpammedDependency>(
		player, [&](const auto& trigger) { return trigger.DoesPurchaseHistoryMatchDependency(now, mSchematicPurchaseHistory); });
}

void AQPStorySubsystem::OnGamePhaseChanged(UQPGamePhase* gamePhase)
{
	UE_LOG(
		LogNarrative, VeryVerbose, TEXT("AQPStorySubsystem::OnGamePhaseChanged() Triggered - %s"), *GetFullNameSafe(gamePhase));
	PlayTriggered<UQPGamePhaseReachedDependency>(
		nullptr, [gamePhase](const auto& trigger) { return gamePhase && trigger.GetGamePhase() == gamePhase->mGamePhase; });
}

void AQPStorySubsystem::OnGameCompleted()
{
	UE_LOG(LogNarrative, VeryVerbose, TEXT("AQPStorySubsystem::OnGameCompleted() Triggered"));
	PlayTriggered<UQPGameCompletedDependency>(nullptr, [](const auto&) { return true; });
}

void AQPStorySubsystem::OnItemPickuped(AQPPlayerState* player, const FItemAmount& totalPickedUp)
{
	UE_LOG(LogNarrative, VeryVerbose, TEXT("AQPStorySubsystem::OnItemPickuped() Triggered - %s, %s, %i"),
		*GetFullNameSafe(player), *GetFullNameSafe(totalPickedUp.ItemClass), totalPickedUp.Amount);
	PlayTriggered<UQPItemPickedUpDependency>(
		player, [&](const auto& trigger) { return trigger.DoesItemAmountMatchDependency(totalPickedUp); });
}

void AQPStorySubsystem::OnItemManuallyCrafted(AQPPlayerState* player, const FItemAmount& crafted)
{
	UE_LOG(LogNarrative, VeryVerbose, TEXT("AQPStorySubsystem::OnItemManuallyCrafted() Triggered - %s, %s, %i"),
		*GetFullNameSafe(player), *GetFullNameSafe(crafted.ItemClass), crafted.Amount);
	PlayTriggered<UQPItemsManuallyCraftedDependency>(player, [&](const auto& trigger)
		{ return HasExactCount(trigger.GetItemsManuallyCraftedCount(), crafted.ItemClass, crafted.Amount); });
}

void AQPStorySubsystem::OnBuildingBuilt(AQPPlayerState* player, TSubclassOf<AActor> buildingClass, int64 totalBuilt)
{
	UE_LOG(LogNarrative, VeryVerbose, TEXT("AQPStorySubsystem::OnBuildingBuilt() Triggered - %s, %s, %lld"),
		*GetFullNameSafe(player), *GetFullNameSafe(buildingClass), totalBuilt);
	PlayTriggered<UQPActorsBuiltDependency>(player,
		[&](const auto& trigger)
		{
			return trigger.GetType() != EActorBuiltDependencyType::ABT_DismantledTotal &&
				   HasExactCount(trigger.GetActorsBuiltCount(), buildingClass, totalBuilt);
		});
}

void AQPStorySubsystem::OnBuildingDismantled(AQPPlayerState* player, TSubclassOf<AActor> buildingClass, int64 totalDismantled)
{
	UE_LOG(LogNarrative, VeryVerbose, TEXT("AQPStorySubsystem::OnBuildingDismantled() Triggered - %s, %s, %lld"),
		*GetFullNameSafe(player), *GetFullNameSafe(buildingClass), totalDismantled);
	PlayTriggered<UQPActorsBuiltDependency>(player,
		[&](const auto& trigger)
		{
			return trigger.GetType() == EActorBuiltDependencyType::ABT_DismantledTotal &&
				   HasExactCount(trigger.GetActorsBuiltCount(), buildingClass, totalDismantled);
		});
}

void AQPStorySubsystem::OnFirstItemSinkFailure(TSubclassOf<UQPItemDescriptor> item)
{
	UE_LOG(LogNarrative, VeryVerbose, TEXT("AQPStorySubsystem::OnFirstItemSinkFailure() Triggered - %s"), *GetFullNameSafe(item));
	PlayTriggered<UQPItemFailedToSinkDependency>(
		nullptr, [item](const auto& trigger) { return item && trigger.GetItemsFailedToSink().Contains(item); });
}

void AQPStorySubsystem::OnSpaceElevatorFullyBuilt()
{
	if (HasAuthority())
	{
		UE_LOG(LogNarrative, VeryVerbose, TEXT("AQPStorySubsystem::OnSpaceElevatorFullyBuilt() Triggered"));
		PlayTriggered<UQPSpaceElevatorFullyBuiltDependency>(nullptr, [](const auto&) { return true; });
	}
}

void AQPStorySubsystem::OnSpaceElevatorShipmentLockedIn(AQPPlayerState* player, UQPGamePhase* gamePhase)
{
	UE_LOG(LogNarrative, VeryVerbose, TEXT("AQPStorySubsystem::OnSpaceElevatorShipmentLockedIn() Triggered - %s, %s"),
		*GetFullNameSafe(player), *GetFullNameSafe(gamePhase));
	PlayTriggered<UQPLockSpaceElevatorShipmentDependency>(
		player, [gamePhase](const auto& trigger) { return gamePhase && trigger.GetGamePhase() == gamePhase->mGamePhase; });
}

// Functions for the local player

static UQPGameUI* FindScreen(const UWorld* world)
{
	const APlayerController* const player = world ? world->GetFirstPlayerController() : nullptr;
	const AQPHUD* const hud = player ? player->GetHUD<AQPHUD>() : nullptr;
	return hud ? hud->GetGameUI() : nullptr;
}

UQPMessage* AQPStorySubsystem::GetPlayableInterruptMessage(AQPPlayerState* player) const
{
	if (!player)
	{
		UE_LOG(LogNarrative, Warning, TEXT("%s: called with invalid playerstate"),
			TEXT("AQPStorySubsystem::GetPlayableInterruptMessage"));
		return nullptr;
	}
	const TObjectPtr<UQPMessage>* const message = mAllMessages.FindByPredicate(
		[this, player](const UQPMessage* candidate)
		{
			return Cast<UQPMessageInterruptedDependency>(candidate->mTrigger.Get()) && !player->HasMessageBeenPlayed(candidate) &&
				   candidate->AreConditionsMet(GetWorld());
		});
	return message ? message->Get() : nullptr;
}

void AQPStorySubsystem::ForwardMessagesToGameUI(const TArray<UQPMessage*>& messages) const
{
	if (UQPGameUI* const screen = FindScreen(GetWorld()))
	{
		screen->AddPendingMessages(messages);
	}
}

void AQPStorySubsystem::OnLocalPlayerMessageFinished(UQPMessage* message)
{
	if (auto* const calls = UQPRemoteCallObject::FindLocal<UQPStorySubsystemRemoteCallObject>(GetWorld()))
	{
		calls->Server_MessageFinishedForPlayer(calls->GetOwnerPlayerController(), message);
	}
}

void AQPStorySubsystem::GetStoryDebugData(TArray<FString>& out_debugData) const
{
	if (const UQPGameUI* const screen = FindScreen(GetWorld()))
	{
		out_debugData.Add(FString::Printf(TEXT("Message Cooldown %f"), screen->GetMessageCooldown()));
	}
}
