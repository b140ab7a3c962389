#include "Progression/QPGamePhaseManager.h"

#include "Async/Async.h"
#include "Engine/World.h"
#include "Framework/QPGameInstance.h"
#include "Framework/QPGameState.h"
#include "Metrovane.h"
#include "Misc/ScopeLock.h"
#include "Net/Replication.h"
#include "Progression/QPMessage.h"
#include "Progression/QPSchematic.h"
#include "Settings/QPAdvancedGameSettings.h"
#include "VarnholtLog.h"

AQPGamePhaseManager* AQPGamePhaseManager::Get(const UWorld* world)
{
	const AQPGameState* const state = AQPGameState::Find(world);
	return state ? state->GetGamePhaseManager() : nullptr;
}

AQPGamePhaseManager* AQPGamePhaseManager::Get(const UObject* worldContext)
{
	const AQPGameState* const state = AQPGameState::Find(worldContext);
	return state ? state->GetGamePhaseManager() : nullptr;
}

void AQPGamePhaseManager::PostInitializeComponents()
{
	Super::PostInitializeComponents();
	for (UQPGamePhase* const phase : UQPGamePhase::GetAllGamePhaseAssetsSorted())
	{
		mCachedGamePhases.Add(phase);
	}
	if (!mCurrentGamePhase && !mCachedGamePhases.IsEmpty())
	{
		UpdateCurrentGamePhase(mCachedGamePhases[0]);
	}
}

void AQPGamePhaseManager::BeginPlay()
{
	Super::BeginPlay();
	mOnCurrentGamePhaseUpdated.AddUniqueDynamic(this, &AQPGamePhaseManager::SubmitGamePhaseTelemetry);
	SubmitGamePhaseTelemetry(mCurrentGamePhase);
}

void AQPGamePhaseManager::EndPlay(const EEndPlayReason::Type reason)
{
	Super::EndPlay(reason);
	mOnCurrentGamePhaseUpdated.RemoveDynamic(this, &AQPGamePhaseManager::SubmitGamePhaseTelemetry);
	SetTelemetryState(FString());
}

void AQPGamePhaseManager::SubmitGamePhaseTelemetry(UQPGamePhase* phase)
{
	if (phase)
	{
		SetTelemetryState(StaticEnum<EGamePhase>()->GetNameStringByValue(int64(phase->mGamePhase)));
	}
}

void AQPGamePhaseManager::SetTelemetryState(const FString& phase) const
{
	if (UMetrovane* const telemetry = UQPGameInstance::GetTelemetryInstanceFromWorld(GetWorld()))
	{
		telemetry->SetStateString(TEXT("game_phase"), phase);
	}
}

// Lists of phases

TArray<UQPGamePhase*> AQPGamePhaseManager::GetCurrentAndRemainingGamePhases(UObject* worldContext)
{
	const AQPGamePhaseManager* const manager = Get(worldContext);
	if (!manager)
	{
		return UQPGamePhase::GetAllGamePhaseAssetsSorted();
	}
	TArray<UQPGamePhase*> phases;
	for (UQPGamePhase* const phase : manager->mCachedGamePhases)
	{
		if (phase && (!manager->mCurrentGamePhase || *phase >= *manager->mCurrentGamePhase))
		{
			phases.Add(phase);
		}
	}
	return phases;
}

UQPGamePhase* AQPGamePhaseManager::GetGamePhaseFromTechTier(int32 tier) const
{
	const TObjectPtr<UQPGamePhase>* const phase =
		mCachedGamePhases.FindByPredicate([tier](const UQPGamePhase* candidate) { return candidate->mLastTierOfPhase >= tier; });
	return phase ? phase->Get() : nullptr;
}

UQPGamePhase* AQPGamePhaseManager::GetGamePhaseFromSchematic(TSubclassOf<UQPSchematic> schematic) const
{
	return schematic ? GetGamePhaseFromTechTier(UQPSchematic::GetTechTier(schematic)) : nullptr;
}

UQPGamePhase* AQPGamePhaseManager::GetGamePhaseFromGamePhaseEnum(EGamePhase gamePhase) const
{
	const TObjectPtr<UQPGamePhase>* const phase = mCachedGamePhases.FindByPredicate(
		[gamePhase](const UQPGamePhase* candidate) { return candidate->mGamePhase == gamePhase; });
	return phase ? phase->Get() : nullptr;
}

int32 AQPGamePhaseManager::GetGamePhaseIndexFromGamePhase(const UQPGamePhase* gamePhase) const
{
	return mCachedGamePhases.IndexOfByPredicate(
		[gamePhase](const UQPGamePhase* candidate) { return gamePhase && candidate == gamePhase; });
}

FText AQPGamePhaseManager::GetGamePhaseName(EGamePhase gamePhase) const
{
	const UQPGamePhase* const phase = GetGamePhaseFromGamePhaseEnum(gamePhase);
	return phase ? phase->mDisplayName : FText::FromString(TEXT("INVALID GAME PHASE"));
}

int32 AQPGamePhaseManager::GetLastTechTierForGamePhase(EGamePhase gamePhase) const
{
	const UQPGamePhase* const phase = GetGamePhaseFromGamePhaseEnum(gamePhase);
	return phase ? phase->mLastTierOfPhase : 0;
}

// Cost of phases

bool AQPGamePhaseManager::IsProgressFree() const
{
	const UQPAdvancedGameSettings* const rules = GetWorld()->GetSubsystem<UQPAdvancedGameSettings>();
	return rules && rules->GetBoolOptionValue(TEXT("QP.GameRules.NoUnlockCost"));
}

const FItemAmount* AQPGamePhaseManager::FindTargetCost(TSubclassOf<UQPItemDescriptor> item) const
{
	return mTargetGamePhase
			   ? mTargetGamePhase->mCosts.FindByPredicate([item](const FItemAmount& cost) { return cost.ItemClass == item; })
			   : nullptr;
}

int32 AQPGamePhaseManager::GetPaid(TSubclassOf<UQPItemDescriptor> item) const
{
	return FItemAmount::GetAmountFromItemAmounts(mTargetGamePhasePaidOffCosts, item);
}

void AQPGamePhaseManager::GetBaseCostForGamePhase(EGamePhase gamePhase, TArray<FItemAmount>& out_cost) const
{
	const UQPGamePhase* const phase = GetGamePhaseFromGamePhaseEnum(gamePhase);
	if (phase && !IsProgressFree())
	{
		out_cost.Append(phase->mCosts);
	}
}

void AQPGamePhaseManager::GetCostForGamePhase(EGamePhase gamePhase, TArray<FItemAmount>& out_cost) const
{
	if (IsProgressFree())
	{
		return;
	}
	if (mTargetGamePhase && mTargetGamePhase->mGamePhase != gamePhase)
	{
		out_cost.Append(mTargetGamePhase->mCosts);
	}
	else if (const UQPGamePhase* const phase = GetGamePhaseFromGamePhaseEnum(gamePhase))
	{
		for (const FItemAmount& cost : phase->mCosts)
		{
			out_cost.Emplace(cost.ItemClass, FMath::Max(cost.Amount - GetPaid(cost.ItemClass), 0));
		}
	}
}

void AQPGamePhaseManager::GetRemainingPhaseCosts(TArray<FRemainingPhaseCost>& out_costs) const
{
	if (mTargetGamePhase)
	{
		for (const FItemAmount& cost : mTargetGamePhase->mCosts)
		{
			out_costs.Add({cost.ItemClass, cost.Amount, cost.Amount - GetPaid(cost.ItemClass)});
		}
	}
}

// Payments

bool AQPGamePhaseManager::NeedsItem(TSubclassOf<UQPItemDescriptor> item) const
{
	const FScopeLock lock(&mPaymentLock);
	const FItemAmount* const cost = FindTargetCost(item);
	return cost && cost->Amount > GetPaid(item);
}

int32 AQPGamePhaseManager::PayOffOnTargetGamePhase(FItemAmount amount)
{
	const FScopeLock lock(&mPaymentLock);
	const FItemAmount* const cost = HasAuthority() ? FindTargetCost(amount.ItemClass) : nullptr;
	if (!cost)
	{
		return 0;
	}
	FItemAmount* paid = mTargetGamePhasePaidOffCosts.FindByPredicate(
		[&](const FItemAmount& entry) { return entry.ItemClass == amount.ItemClass; });
	if (!paid)
	{
		paid = &mTargetGamePhasePaidOffCosts.Emplace_GetRef(amount.ItemClass, 0);
	}
	const int32 taken = FMath::Min(cost->Amount - paid->Amount, amount.Amount);
	if (taken < 1)
	{
		return 0;
	}
	paid->Amount += taken;
	AsyncTask(ENamedThreads::GameThread,
		[self = TWeakObjectPtr<AQPGamePhaseManager>(this),
			remaining = FRemainingPhaseCost{amount.ItemClass, cost->Amount, cost->Amount - paid->Amount}]
		{
			if (AQPGamePhaseManager* const manager = self.Get())
			{
				manager->mOnPayOffOnGamePhase.Broadcast(remaining);
			}
		});
	return taken;
}

bool AQPGamePhaseManager::ReadyToGoToNextGamePhase() const
{
	return mTargetGamePhase && !mTargetGamePhase->mCosts.ContainsByPredicate(
								   [this](const FItemAmount& cost) { return GetPaid(cost.ItemClass) < cost.Amount; });
}

// Changing the phase

void AQPGamePhaseManager::GoToNextGamePhase()
{
	if (ReadyToGoToNextGamePhase())
	{
		UpdateCurrentGamePhase(mTargetGamePhase);
	}
}

bool AQPGamePhaseManager::UpdateCurrentGamePhase(UQPGamePhase* newGamePhase)
{
	if (!HasAuthority() || !ComesNext(newGamePhase))
	{
		return false;
	}
	mCurrentGamePhase = newGamePhase;
	mTargetGamePhasePaidOffCosts.Empty();
	FindTarget();
	TellOfPhases();
	if (IsLast(mCurrentGamePhase))
	{
		SetGameIsCompleted();
	}
	return true;
}

void AQPGamePhaseManager::TellOfPhases()
{
	mOnGamePhaseChanged.Broadcast(GetGamePhase());
	mOnCurrentGamePhaseUpdated.Broadcast(mCurrentGamePhase);
	mOnTargetGamePhaseUpdated.Broadcast(mTargetGamePhase);
}

void AQPGamePhaseManager::SetGameIsCompleted()
{
	if (!HasAuthority() || mIsGameCompleted)
	{
		return;
	}
	mIsGameCompleted = true;
	if (HasActorBegunPlay())
	{
		mOnGameCompleted.Broadcast();
	}
	if (!mCachedGamePhases.IsEmpty())
	{
		UpdateCurrentGamePhase(mCachedGamePhases.Last());
	}
}

bool AQPGamePhaseManager::SetGamePhaseFromGamePhaseIndex(int32 index)
{
	return mCachedGamePhases.IsValidIndex(index) && UpdateCurrentGamePhase(mCachedGamePhases[index]);
}

void AQPGamePhaseManager::SetGamePhaseForTier(int32 tier)
{
	UpdateCurrentGamePhase(GetGamePhaseFromTechTier(tier));
}

void AQPGamePhaseManager::UnlockAllGamePhases()
{
	const TGuardValue<bool> silence(GSuppressAllQPAudioMessages, true);
	if (!mCachedGamePhases.IsEmpty())
	{
		UpdateCurrentGamePhase(mCachedGamePhases.Last());
	}
}

void AQPGamePhaseManager::ResetGamePhase()
{
	constexpr int32 FewestPhases = 3;
	if (mCachedGamePhases.Num() >= FewestPhases)
	{
		mCurrentGamePhase = mCachedGamePhases[0];
		mTargetGamePhase = mCachedGamePhases[1];
		mTargetGamePhasePaidOffCosts.Empty();
		TellOfPhases();
	}
}

bool AQPGamePhaseManager::GetProjectAssemblyLaunchSequenceValue(uint8 key, FProjectAssemblyLaunchSequenceValue& out_value) const
{
	const FProjectAssemblyLaunchSequenceValue* const value = mPALaunchSequenceValues.FindByPredicate(
		[key](const FProjectAssemblyLaunchSequenceValue& entry) { return entry.Key == key; });
	if (value)
	{
		out_value = *value;
	}
	return value != nullptr;
}

void AQPGamePhaseManager::StoreProjectAssemblyLaunchSequenceValue(const FProjectAssemblyLaunchSequenceValue& value)
{
	if (HasAuthority())
	{
		mPALaunchSequenceValues.RemoveAll(
			[&](const FProjectAssemblyLaunchSequenceValue& entry) { return entry.Key == value.Key; });
		mPALaunchSequenceValues.Add(value);
	}
}

void AQPGamePhaseManager::PostLoadGame_Implementation(int32, int32)
{
	if (!HasAuthority())
	{
		return;
	}
	// Older saves contain the phase as an enum value, and the unpaid costs of the next phase. Converts both.
	const EGamePhase old = Exchange(mGamePhase, EGamePhase::EGP_NA);
	if (old != EGamePhase::EGP_NA)
	{
		UpdateCurrentGamePhase(GetGamePhaseFromGamePhaseEnum(old));
		const auto findCosts = [next = EGamePhase(uint8(old) + 1)](const AQPGamePhaseManager& manager)
		{ return manager.mGamePhaseCosts.FindByPredicate([next](const FPhaseCost& entry) { return entry.GamePhase == next; }); };
		const FPhaseCost* const all = findCosts(*GetClass()->GetDefaultObject<AQPGamePhaseManager>());
		const FPhaseCost* const left = findCosts(*this);
		if (old < EGamePhase::EGP_Victory && mTargetGamePhasePaidOffCosts.IsEmpty() && all && left)
		{
			for (const FItemAmount& due : left->Cost)
			{
				const FItemAmount* const cost =
					all->Cost.FindByPredicate([&](const FItemAmount& entry) { return entry.ItemClass == due.ItemClass; });
				if (cost && cost->Amount > due.Amount)
				{
					mTargetGamePhasePaidOffCosts.Emplace(due.ItemClass, cost->Amount - due.Amount);
				}
			}
		}
	}
	mTargetGamePhasePaidOffCosts.RemoveAll([](const FItemAmount& paid) { return !paid.ItemClass; });
	FindTarget();
}

void AQPGamePhaseManager::FindTarget()
{
	if (!mCurrentGamePhase && !mCachedGamePhases.IsEmpty())
	{
		// The saved phase no longer exists. Uses the phase before the target phase instead.
		mCurrentGamePhase = mCachedGamePhases[FMath::Max(GetGamePhaseIndexFromGamePhase(mTargetGamePhase) - 1, 0)];
	}
	const int32 next = GetGamePhaseIndexFromGamePhase(mCurrentGamePhase) + 1;
	UQPGamePhase* const target = next > 0 && mCachedGamePhases.IsValidIndex(next) ? mCachedGamePhases[next].Get() : nullptr;
	if (target != mTargetGamePhase)
	{
		mTargetGamePhase = target;
		mTargetGamePhasePaidOffCosts.Empty();
	}
}

// Replication on clients

void AQPGamePhaseManager::OnRep_CurrentGamePhase()
{
	mOnCurrentGamePhaseUpdated.Broadcast(mCurrentGamePhase);
}

void AQPGamePhaseManager::OnRep_TargetGamePhase()
{
	mOnTargetGamePhaseUpdated.Broadcast(mTargetGamePhase);
}

void AQPGamePhaseManager::OnRep_TargetGamePhasePaidOffCosts(const TArray<FItemAmount>& previous)
{
	if (!mOnPayOffOnGamePhase.IsBound() || !mTargetGamePhase)
	{
		return;
	}
	for (const FItemAmount& paid : mTargetGamePhasePaidOffCosts)
	{
		if (paid.Amount != FItemAmount::GetAmountFromItemAmounts(previous, paid.ItemClass))
		{
			const FItemAmount* const cost = FindTargetCost(paid.ItemClass);
			const int32 total = cost ? cost->Amount : 0;
			mOnPayOffOnGamePhase.Broadcast(FRemainingPhaseCost{paid.ItemClass, total, total - paid.Amount});
		}
	}
}

void AQPGamePhaseManager::OnRep_ProjectAssemblyLaunchSequenceValues()
{
	mOnProjectAssemblyLaunchSequenceValuesUpdated.Broadcast(mPALaunchSequenceValues);
}

void AQPGamePhaseManager::OnRep_IsGameCompleted()
{
	if (mIsGameCompleted && HasActorBegunPlay())
	{
		mOnGameCompleted.Broadcast();
	}
}

void AQPGamePhaseManager::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPGamePhaseManager, mCurrentGamePhase);
	DOREPLIFETIME(AQPGamePhaseManager, mTargetGamePhase);
	DOREPLIFETIME(AQPGamePhaseManager, mTargetGamePhasePaidOffCosts);
	DOREPLIFETIME(AQPGamePhaseManager, mPALaunchSequenceValues);
	DOREPLIFETIME(AQPGamePhaseManager, mIsGameCompleted);
}

void AQPGamePhaseManager::Debug_DumpStateToLog() const
{
	const TCHAR* const line = TEXT("-----------------------------------------------------------------------------");
	UE_LOG(LogGame, Log, TEXT("========================== Game Phase Manager Dump =========================="));
	UE_LOG(LogGame, Log, TEXT("%s"), *StaticEnum<EGamePhase>()->GetNameStringByValue(int64(mGamePhase)));
	UE_LOG(LogGame, Log, TEXT("%s"), line);
	UE_LOG(LogGame, Log, TEXT("%s"), line);
	for (const FPhaseCost& phase : mGamePhaseCosts)
	{
		UE_LOG(LogGame, Log, TEXT("GamePhase %s"), *StaticEnum<EGamePhase>()->GetNameStringByValue(int64(phase.GamePhase)));
		for (const FItemAmount& cost : phase.Cost)
		{
			UE_LOG(LogGame, Log, TEXT(" %d %s"), cost.Amount, *GetNameSafe(cost.ItemClass));
		}
	}
	UE_LOG(LogGame, Log, TEXT("%s"), TEXT("============================================================================="));
}
