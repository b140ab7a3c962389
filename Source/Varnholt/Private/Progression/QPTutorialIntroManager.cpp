#include "Progression/QPTutorialIntroManager.h"

#include "Buildables/QPBuildableSubsystem.h"
#include "Engine/World.h"
#include "Framework/QPGameMode.h"
#include "Framework/QPGameState.h"
#include "Items/QPBuildingDescriptor.h"
#include "Misc/CoreGlobals.h"
#include "Net/Replication.h"
#include "Player/QPPlayerController.h"
#include "Progression/QPBuildableTradingPost.h"
#include "Progression/QPOnboardingStep.h"
#include "Progression/QPSchematicManager.h"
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
	DOREPLIFETIME(AQPTutorialIntroManager, mHasCompletedIntroTutorial);
	DOREPLIFETIME(AQPTutorialIntroManager, mTradingPostLevel);
	DOREPLIFETIME(AQPTutorialIntroManager, mTradingPost);
}

void AQPTutorialIntroManager::BeginPlay()
{
	Super::BeginPlay();
	mFrameAtStart = GFrameCounter;
	AQPSchematicManager* const schematics = HasAuthority() ? AQPSchematicManager::Get(this) : nullptr;
	AQPBuildableSubsystem* const buildables = HasAuthority() ? AQPBuildableSubsystem::Get(GetWorld()) : nullptr;
	if (schematics && buildables)
	{
		schematics->PurchasedSchematicDelegate.AddUniqueDynamic(this, &AQPTutorialIntroManager::OnSchematicPurchased);
		buildables->BuildableConstructedGlobalDelegate.AddUniqueDynamic(this, &AQPTutorialIntroManager::OnBuildingBuiltGlobal);
	}
}

void AQPTutorialIntroManager::PostLoadGame_Implementation(int32, int32)
{
	if (HasAuthority() && mTradingPostLevel < MaxTradingPostLevel && (mHasCompletedIntroTutorial || mDidStep5Upgrade))
	{
		SetTradingPostLevel(MaxTradingPostLevel);
	}
}

void AQPTutorialIntroManager::AddPlayer(AQPCharacterPlayer* inPlayer)
{
	const AQPGameMode* const gameMode = GetWorld()->GetAuthGameMode<AQPGameMode>();
	if (gameMode && gameMode->ShouldSkipOnboarding())
	{
		mHasCompletedIntroTutorial = true;
		SetTradingPostLevel(MaxTradingPostLevel);
	}
}

// The trading post.

struct AQPTutorialIntroManager::FUpgrade
{
	TSubclassOf<UQPSchematic> AQPTutorialIntroManager::*Schematic;
	bool AQPTutorialIntroManager::*IsDone;
};

const AQPTutorialIntroManager::FUpgrade AQPTutorialIntroManager::Upgrades[MaxTradingPostLevel] = {
	{&AQPTutorialIntroManager::mStep1UpgradeSchematic, &AQPTutorialIntroManager::mDidStep1Upgrade},
	{&AQPTutorialIntroManager::mStep1_5UpgradeSchematic, &AQPTutorialIntroManager::mDidStep1_5Upgrade},
	{&AQPTutorialIntroManager::mStep2UpgradeSchematic, &AQPTutorialIntroManager::mDidStep2Upgrade},
	{&AQPTutorialIntroManager::mStep3UpgradeSchematic, &AQPTutorialIntroManager::mDidStep3Upgrade},
	{&AQPTutorialIntroManager::mStep4UpgradeSchematic, &AQPTutorialIntroManager::mDidStep4Upgrade},
	{&AQPTutorialIntroManager::mStep5UpgradeSchematic, &AQPTutorialIntroManager::mDidStep5Upgrade},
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
		}
	}
}

void AQPTutorialIntroManager::OnBuildingBuiltGlobal(AQPBuildable* building)
{
	if (mTradingPostDescriptor && building->GetClass() == UQPBuildingDescriptor::GetBuildableClass(mTradingPostDescriptor))
	{
		mTradingPost = Cast<AQPBuildableTradingPost>(building);
		mTradingPostBuilt = true;
	}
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
	// A client hears of the present level first. That is no upgrade, and needs no effects.
	constexpr uint64 FramesToArrive = 20;
	if (IsValid(mTradingPost.Get()))
	{
		mTradingPost->OnTradingPostUpgraded(mTradingPostLevel, GFrameCounter - mFrameAtStart < FramesToArrive);
	}
}

// The first steps.

void AQPTutorialIntroManager::SetCurrentOnboardingStep(UQPOnboardingStep* step)
{
	if (step)
	{
		mCurrentOnboardingStep = step;
		GetWorldTimerManager().SetTimerForNextTick(this, &AQPTutorialIntroManager::OnRep_CurrentOnboardingStep);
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
