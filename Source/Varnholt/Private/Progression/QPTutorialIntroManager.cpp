#include "Progression/QPTutorialIntroManager.h"

#include "Buildables/QPBuildableSubsystem.h"
#include "Character/QPCharacterPlayer.h"
#include "Engine/GameInstance.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Framework/QPGameMode.h"
#include "Framework/QPGameplayEvents.h"
#include "Framework/QPGameplayTags.h"
#include "Framework/QPGameState.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "Items/QPBuildingDescriptor.h"
#include "Misc/CoreGlobals.h"
#include "Net/Replication.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Progression/QPBuildableTradingPost.h"
#include "Progression/QPMessage.h"
#include "Progression/QPSchematicManager.h"
#include "Progression/QPStartingPod.h"
#include "Progression/QPStatisticsSubsystem.h"
#include "Progression/QPStorySubsystem.h"
#include "Saving/QPSaveSession.h"
#include "SignalrySubsystem.h"
#include "TimerManager.h"

AQPTutorialIntroManager* AQPTutorialIntroManager::Get(const UObject* worldContext)
{
	const AQPGameState* const state = AQPGameState::Find(worldContext);
	return state ? state->GetTutorialIntroManager() : nullptr;
}

void AQPTutorialIntroManager::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPTutorialIntroManager, mCurrentOnboardingStep);
	DOREPLIFETIME(AQPTutorialIntroManager, mStartingPod);
	DOREPLIFETIME(AQPTutorialIntroManager, mHasCompletedIntroTutorial);
	DOREPLIFETIME(AQPTutorialIntroManager, mHasCompletedIntroSequence);
	DOREPLIFETIME(AQPTutorialIntroManager, mTradingPostLevel);
	DOREPLIFETIME(AQPTutorialIntroManager, mTradingPost);
	DOREPLIFETIME(AQPTutorialIntroManager, mTradingPostBuilt);
}

void AQPTutorialIntroManager::PostInitializeComponents()
{
	Super::PostInitializeComponents();
	for (UQPOnboardingStep* const step : UQPOnboardingStep::GetAllOnboardingStepAssets())
	{
		mCachedOnboardingSteps.Add(step);
	}
	mCachedOnboardingSteps.Sort([](const auto& a, const auto& b) { return *a < *b; });
	float index = 0.f;
	for (UQPOnboardingStep* const step : mCachedOnboardingSteps)
	{
		step->mIndex = step->mExcludeFromOnboarding ? -1.f : index++;
	}
	if (!mCachedOnboardingSteps.IsEmpty())
	{
		SetCurrentOnboardingStep(mCachedOnboardingSteps[0]);
	}
}

void AQPTutorialIntroManager::BeginPlay()
{
	Super::BeginPlay();
	mFrameAtStart = GFrameCounter;
	if (!HasAuthority())
	{
		OnIntroDone();
		return;
	}
	AQPSchematicManager* const schematics = AQPSchematicManager::Get(this);
	AQPBuildableSubsystem* const buildables = AQPBuildableSubsystem::Get(GetWorld());
	AQPStatisticsSubsystem* const statistics = AQPStatisticsSubsystem::Get(GetWorld());
	if (schematics && buildables && statistics)
	{
		schematics->PurchasedSchematicDelegate.AddUniqueDynamic(this, &AQPTutorialIntroManager::OnSchematicPurchased);
		buildables->BuildableConstructedGlobalDelegate.AddUniqueDynamic(this, &AQPTutorialIntroManager::OnBuildingBuiltGlobal);
		statistics->mOnItemPickedUp.AddUObject(this, &AQPTutorialIntroManager::OnItemPickuped);
	}
	if (AQPStorySubsystem* const story = AQPStorySubsystem::Get(GetWorld()))
	{
		story->mOnMessageFinishedForPlayerDelegate.AddUniqueDynamic(
			this, &AQPTutorialIntroManager::OnMessageFinishedPlayingForPlayer);
	}
	const AQPGameMode* const gameMode = GetWorld()->GetAuthGameMode<AQPGameMode>();
	const bool isSwitchedOff = mHasCompletedIntroTutorial && !mHasCompletedIntroSequence;
	if (isSwitchedOff)
	{
		CompleteInSilence();
	}
	if (isSwitchedOff || mHasCompletedIntroSequence || (gameMode && gameMode->ShouldSkipOnboarding()))
	{
		OnIntroDone();
	}
	CompleteWhatIsDone();
}

void AQPTutorialIntroManager::PostLoadGame_Implementation(int32, int32)
{
	if (!HasAuthority())
	{
		return;
	}
	if (mTradingPostLevel < MaxTradingPostLevel && (mHasCompletedIntroTutorial || mDidStep5Upgrade))
	{
		SetTradingPostLevel(MaxTradingPostLevel);
	}
	if (mHasCompletedIntroTutorial)
	{
		SetCurrentOnboardingStep(FQPGameplayTags::OnboardingStep.OnboardingComplete);
	}
	else if (mPendingTutorial != EIntroTutorialSteps::ITS_DEPRECATED)
	{
		const auto isAsFar = [this](const UQPOnboardingStep* step)
		{
			return step->LegacyID != EIntroTutorialSteps::ITS_DEPRECATED && !step->mExcludeFromOnboarding &&
				   step->LegacyID >= mPendingTutorial;
		};
		const TObjectPtr<UQPOnboardingStep>* const step = mCachedOnboardingSteps.FindByPredicate(isAsFar);
		SetCurrentOnboardingStep(step ? step->Get() : nullptr);
	}
	mPendingTutorial = EIntroTutorialSteps::ITS_DEPRECATED;
}

void AQPTutorialIntroManager::AddPlayer(AQPCharacterPlayer* inPlayer)
{
	const AQPGameMode* const gameMode = GetWorld()->GetAuthGameMode<AQPGameMode>();
	const AQPGameState* const state = AQPGameState::Find(this);
	const bool skips = gameMode && gameMode->ShouldSkipOnboarding();
	if (mHasCompletedIntroTutorial)
	{
		return;
	}
	if (HasAuthority() && !mStartingPodClass)
	{
		// Without a starting pod, there is no landing. Completes the onboarding steps for it immediately.
		mDidDismantleDropPod = true;
		CompleteOnboardingStepByTag(FQPGameplayTags::OnboardingStep.PlanetFall);
		CompleteOnboardingStepByTag(FQPGameplayTags::OnboardingStep.Landed);
		IntroDone();
	}
	const UQPOnboardingStep* const landing = GetOnboardingStepFromTag(FQPGameplayTags::OnboardingStep.PlanetFall);
	const bool hasLanded = mStartingPod || mDidDismantleDropPod || !landing || mCurrentOnboardingStep != landing;
	if (HasAuthority() && mStartingPodClass && !skips && !hasLanded && !(state && state->IsTradingPostBuilt()))
	{
		SetupDropPod(inPlayer);
	}
	if (skips)
	{
		CompleteInSilence();
	}
	else if (UQPInventoryComponent* const hands = inPlayer->GetEquipmentSlot(EEquipmentSlot::ES_ARMS))
	{
		hands->OnItemAddedDelegate.AddUniqueDynamic(this, &AQPTutorialIntroManager::OnPlayerAddedItemToArmSlot);
	}
	// Completes the step if the landing message has already been played, because it does not play again.
	const AQPStorySubsystem* const story = HasAuthority() ? AQPStorySubsystem::Get(GetWorld()) : nullptr;
	if (story && mLandingOnboardingMessage && story->GetAllPlayedMessages().Contains(mLandingOnboardingMessage))
	{
		CompleteOnboardingStepByTag(FQPGameplayTags::OnboardingStep.Landed);
	}
}

void AQPTutorialIntroManager::CompleteInSilence()
{
	const TGuardValue<bool> silence(GSuppressAllQPAudioMessages, true);
	SetCurrentOnboardingStep(FQPGameplayTags::OnboardingStep.OnboardingComplete);
	SetTradingPostLevel(MaxTradingPostLevel);
	mHasCompletedIntroTutorial = true;
}

// Intro sequence

void AQPTutorialIntroManager::SetupDropPod(AQPCharacterPlayer* player)
{
	const AController* const controller = player->GetController();
	const AActor* const start = controller && controller->StartSpot.IsValid() ? controller->StartSpot.Get() : player;
	const FTransform place(start->GetActorRotation(), start->GetActorLocation() - FVector(0, 0, 10));
	mStartingPod = GetWorld()->SpawnActorDeferred<AQPStartingPod>(
		mStartingPodClass, place, player, nullptr, ESpawnActorCollisionHandlingMethod::AlwaysSpawn);
	check(mStartingPod);
	if (UQPSaveSession* const saves = UQPSaveSession::Get(this))
	{
		mDisabledAutoSave = true;
		saves->SetAutoSaveEnabled(false);
	}
	mStartingPod->FinishSpawning(place);
}

void AQPTutorialIntroManager::IntroDone()
{
	if (HasAuthority() && !mHasCompletedIntroSequence)
	{
		OnIntroDone();
	}
}

void AQPTutorialIntroManager::OnIntroDone()
{
	mHasCompletedIntroSequence = true;
	mCurrentTutorialStep = EIntroTutorialSteps::ITS_DONE;
	mOnIntroSequenceStateUpdated.Broadcast();
	mOnCurrentIntroStepUpdated.Broadcast();
	UQPSaveSession* const saves = Exchange(mDisabledAutoSave, false) ? UQPSaveSession::Get(this) : nullptr;
	if (saves)
	{
		saves->SetAutoSaveEnabled(true);
	}
}

void AQPTutorialIntroManager::SetCanSkipTutorialIntro(bool canSkip)
{
	mCanSkipTutorialIntro = canSkip;
	mOnIntroSequenceStateUpdated.Broadcast();
}

void AQPTutorialIntroManager::StartSkipIntroSequence()
{
	if (mCanSkipTutorialIntro)
	{
		mIsSkippingIntro = true;
		GetWorldTimerManager().SetTimer(mHoldToSkipTimerHandle, this, &AQPTutorialIntroManager::EndSkipIntroSequence,
			FMath::Max(mHoldTimeToSkipIntro, UE_KINDA_SMALL_NUMBER));
	}
}

void AQPTutorialIntroManager::CancelSkipIntroSequence()
{
	mIsSkippingIntro = false;
	GetWorldTimerManager().ClearTimer(mHoldToSkipTimerHandle);
}

void AQPTutorialIntroManager::EndSkipIntroSequence()
{
	mIsSkippingIntro = false;
	mCanSkipTutorialIntro = false;
	mOnIntroSequenceStateUpdated.Broadcast();
	OnIntroSkipped.Broadcast();
	if (IsValid(mStartingPod.Get()))
	{
		mStartingPod->RequestSkipIntroSequence();
	}
	IntroDone();
}

float AQPTutorialIntroManager::GetNormalizedProgressToSkip() const
{
	const float left = mIsSkippingIntro ? GetWorldTimerManager().GetTimerRemaining(mHoldToSkipTimerHandle) : 0.f;
	return mIsSkippingIntro && mHoldTimeToSkipIntro > 0.f
			   ? FMath::Clamp((mHoldTimeToSkipIntro - left) / mHoldTimeToSkipIntro, 0.f, 1.f)
			   : 0.f;
}

// Trading post

struct AQPTutorialIntroManager::FUpgrade
{
	TSubclassOf<UQPSchematic> AQPTutorialIntroManager::*Schematic;
	bool AQPTutorialIntroManager::*IsDone;
	FGameplayTag FQPGameplayTags::FOnboardingStepTags::*Step;
};

const AQPTutorialIntroManager::FUpgrade AQPTutorialIntroManager::Upgrades[MaxTradingPostLevel] = {
	{&AQPTutorialIntroManager::mStep1UpgradeSchematic, &AQPTutorialIntroManager::mDidStep1Upgrade,
		&FQPGameplayTags::FOnboardingStepTags::HubUpgrade1},
	{&AQPTutorialIntroManager::mStep1_5UpgradeSchematic, &AQPTutorialIntroManager::mDidStep1_5Upgrade,
		&FQPGameplayTags::FOnboardingStepTags::HubUpgrade2},
	{&AQPTutorialIntroManager::mStep2UpgradeSchematic, &AQPTutorialIntroManager::mDidStep2Upgrade,
		&FQPGameplayTags::FOnboardingStepTags::HubUpgrade3},
	{&AQPTutorialIntroManager::mStep3UpgradeSchematic, &AQPTutorialIntroManager::mDidStep3Upgrade,
		&FQPGameplayTags::FOnboardingStepTags::HubUpgrade4},
	{&AQPTutorialIntroManager::mStep4UpgradeSchematic, &AQPTutorialIntroManager::mDidStep4Upgrade,
		&FQPGameplayTags::FOnboardingStepTags::HubUpgrade5},
	{&AQPTutorialIntroManager::mStep5UpgradeSchematic, &AQPTutorialIntroManager::mDidStep5Upgrade,
		&FQPGameplayTags::FOnboardingStepTags::HubUpgrade6},
};

void AQPTutorialIntroManager::OnSchematicPurchased(TSubclassOf<UQPSchematic> purchasedSchematic)
{
	for (int32 level = 1; level <= MaxTradingPostLevel && !mHasCompletedIntroTutorial; ++level)
	{
		const FUpgrade& upgrade = Upgrades[level - 1];
		if (purchasedSchematic && purchasedSchematic == this->*upgrade.Schematic && !(this->*upgrade.IsDone))
		{
			this->*upgrade.IsDone = true;
			SetTradingPostLevel(level);
			CompleteOnboardingStepByTag(FQPGameplayTags::OnboardingStep.*upgrade.Step);
		}
	}
}

void AQPTutorialIntroManager::OnBuildingBuiltGlobal(AQPBuildable* building)
{
	if (mTradingPostDescriptor && building->GetClass() == UQPBuildingDescriptor::GetBuildableClass(mTradingPostDescriptor))
	{
		mTradingPost = Cast<AQPBuildableTradingPost>(building);
		if (!mTradingPostBuilt)
		{
			TradingPostWasBuilt();
		}
	}
}

void AQPTutorialIntroManager::TradingPostWasBuilt()
{
	mTradingPostBuilt = true;
	// Completes the current onboarding step if its task is done or no longer needed.
	CompleteWhatIsDone();
}

void AQPTutorialIntroManager::SetTradingPostLevel(int32 level)
{
	const bool isHigher = level > mTradingPostLevel;
	mTradingPostLevel = level;
	if (IsValid(mTradingPost.Get()))
	{
		mTradingPost->OnTradingPostUpgraded(level, !isHigher);
	}
}

void AQPTutorialIntroManager::OnRep_TradingPostLevel()
{
	// A level that arrives in the first frames is the current one, not an upgrade. So no effects are played.
	constexpr uint64 FramesToArrive = 20;
	if (IsValid(mTradingPost.Get()))
	{
		mTradingPost->OnTradingPostUpgraded(mTradingPostLevel, GFrameCounter - mFrameAtStart < FramesToArrive);
	}
}

// Onboarding steps

UQPOnboardingStep* AQPTutorialIntroManager::GetOnboardingStepFromTag(FGameplayTag tag)
{
	const TSoftObjectPtr<UQPOnboardingStep>* const step = UQPOnboardingSettings::Get()->mOnboardingStepMapping.Find(tag);
	return step ? step->Get() : nullptr;
}

void AQPTutorialIntroManager::SetCurrentOnboardingStep(UQPOnboardingStep* step)
{
	if (!step)
	{
		return;
	}
	mCurrentOnboardingStep = step;
	GetWorldTimerManager().SetTimerForNextTick(FTimerDelegate::CreateWeakLambda(this,
		[this, step, isSilent = GSuppressAllQPAudioMessages]
		{
			// Does not report a step that was skipped in the meantime. Otherwise, players would get outdated messages.
			if (step == mCurrentOnboardingStep)
			{
				const TGuardValue<bool> silence(GSuppressAllQPAudioMessages, isSilent);
				mOnOnboardingStepUpdated.Broadcast(step);
			}
		}));
}

void AQPTutorialIntroManager::CompleteOnboardingStep(UQPOnboardingStep* step)
{
	if (!HasAuthority() || !step || step != mCurrentOnboardingStep)
	{
		return;
	}
	const TObjectPtr<UQPOnboardingStep>* const next = mCachedOnboardingSteps.FindByPredicate(
		[step](const UQPOnboardingStep* other) { return !other->mExcludeFromOnboarding && *step < *other; });
	if (!next)
	{
		return;
	}
	SetCurrentOnboardingStep(*next);
	if (*next == GetOnboardingStepFromTag(FQPGameplayTags::OnboardingStep.OnboardingComplete))
	{
		CompleteTutorial();
	}
	CompleteWhatIsDone();
}

bool AQPTutorialIntroManager::IsCurrentStepDone() const
{
	const auto isCurrent = [this](const FGameplayTag& tag)
	{
		const UQPOnboardingStep* const step = GetOnboardingStepFromTag(tag);
		return step && step == mCurrentOnboardingStep;
	};
	const FQPGameplayTags::FOnboardingStepTags& steps = FQPGameplayTags::OnboardingStep;
	for (const FUpgrade& upgrade : Upgrades)
	{
		if (isCurrent(steps.*upgrade.Step))
		{
			return this->*upgrade.IsDone;
		}
	}
	// Once the trading post is built, nobody has to pick up iron ore any more.
	return (isCurrent(steps.EquipStunSpear) && HasAnybodyTakenSpear()) ||
		   (isCurrent(steps.DismantleDropPod) && mDidDismantleDropPod) || (isCurrent(steps.BuildHub) && mTradingPostBuilt) ||
		   (isCurrent(steps.PickupIronOre) && (mTradingPostBuilt || HasAnybodyFoundOre()));
}

bool AQPTutorialIntroManager::HasAnybodyFoundOre() const
{
	const AQPStatisticsSubsystem* const statistics = AQPStatisticsSubsystem::Get(GetWorld());
	for (AQPPlayerState* const player : TActorRange<AQPPlayerState>(GetWorld()))
	{
		if (statistics && mIronOreDescriptor && statistics->Stat_GetNumItemsPickedUp(mIronOreDescriptor, player) > 0)
		{
			return true;
		}
	}
	return false;
}

bool AQPTutorialIntroManager::HasAnybodyTakenSpear() const
{
	for (const AQPCharacterPlayer* const player : TActorRange<AQPCharacterPlayer>(GetWorld()))
	{
		const UQPInventoryComponent* const hands = player->GetEquipmentSlot(EEquipmentSlot::ES_ARMS);
		if (hands && mStunSpearItemClass && hands->GetNumItems(mStunSpearItemClass) > 0)
		{
			return true;
		}
	}
	return false;
}

void AQPTutorialIntroManager::CompleteWhatIsDone()
{
	if (IsCurrentStepDone())
	{
		CompleteOnboardingStep(mCurrentOnboardingStep);
	}
}

void AQPTutorialIntroManager::OnItemPickuped(AQPPlayerState*, const FItemAmount& item)
{
	if (mIronOreDescriptor && item.ItemClass == mIronOreDescriptor)
	{
		CompleteOnboardingStepByTag(FQPGameplayTags::OnboardingStep.PickupIronOre);
	}
}

void AQPTutorialIntroManager::OnMessageFinishedPlayingForPlayer(AQPPlayerController*, UQPMessage* message)
{
	if (message && message == mLandingOnboardingMessage)
	{
		CompleteOnboardingStepByTag(FQPGameplayTags::OnboardingStep.Landed);
	}
}

void AQPTutorialIntroManager::OnPlayerAddedItemToArmSlot(TSubclassOf<UQPItemDescriptor> itemClass, int32, UQPInventoryComponent*)
{
	if (itemClass && itemClass == mStunSpearItemClass)
	{
		CompleteOnboardingStepByTag(FQPGameplayTags::OnboardingStep.EquipStunSpear);
	}
}

void AQPTutorialIntroManager::OnDismantleDropPod()
{
	mDidDismantleDropPod = true;
	CompleteOnboardingStepByTag(FQPGameplayTags::OnboardingStep.DismantleDropPod);
}

void AQPTutorialIntroManager::CompleteTutorial()
{
	if (!HasAuthority())
	{
		return;
	}
	mHasCompletedIntroTutorial = true;
	mOnTutorialCompleted.Broadcast();
	USignalrySubsystem::Tell(GetGameInstance(), QPGameplayEvents::OnBoardingCompleted,
		TArray<APlayerController*>(UQPBlueprintFunctionLibrary::GetAllPlayerControllersInSession(this)));
}

void AQPTutorialIntroManager::SkipOnboarding()
{
	if (!HasAuthority())
	{
		return;
	}
	CompleteInSilence();
	for (const FUpgrade& upgrade : Upgrades)
	{
		this->*upgrade.IsDone = true;
	}
	if (AQPSchematicManager* const schematics = AQPSchematicManager::Get(this))
	{
		schematics->UnlockAllSchematicsOfType(ESchematicType::EST_Tutorial);
	}
	for (AQPPlayerController* const player : TActorRange<AQPPlayerController>(GetWorld()))
	{
		SetInputGatesFromTutorialLevel(player);
	}
	mOnTutorialCompleted.Broadcast();
}

void AQPTutorialIntroManager::ResetHubTutorial()
{
	mHasCompletedIntroTutorial = false;
	for (const FUpgrade& upgrade : Upgrades)
	{
		this->*upgrade.IsDone = false;
	}
	SetTradingPostLevel(0);
	SetCurrentOnboardingStep(
		mTradingPostBuilt ? FQPGameplayTags::OnboardingStep.HubUpgrade1 : FQPGameplayTags::OnboardingStep.BuildHub);
	if (AQPSchematicManager* const schematics = AQPSchematicManager::Get(this))
	{
		schematics->ResetSchematicsOfType(ESchematicType::EST_Tutorial);
	}
}

void AQPTutorialIntroManager::OnRep_CurrentOnboardingStep()
{
	mOnOnboardingStepUpdated.Broadcast(mCurrentOnboardingStep);
}

FDisabledInputGate AQPTutorialIntroManager::GetInputGatesFromTutorialLevel() const
{
	return mCurrentOnboardingStep ? mCurrentOnboardingStep->mDisabledInputGate : FDisabledInputGate();
}

void AQPTutorialIntroManager::SetInputGatesFromTutorialLevel(AQPPlayerController* playerController) const
{
	playerController->SetDisabledInputGate(GetInputGatesFromTutorialLevel());
}
