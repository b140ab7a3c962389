// Fuses and priority switches of power circuits.

#include "Engine/GameInstance.h"
#include "Engine/World.h"
#include "NativeGameplayTags.h"
#include "Player/QPPlayerController.h"
#include "Power/QPCircuitSubsystem.h"
#include "Power/QPPowerCircuit.h"
#include "Power/QPPriorityPowerSwitchInfo.h"
#include "SignalrySubsystem.h"
#include "TimerManager.h"

static const FNativeGameplayTag FuseSuccessfullyReset(
	NAME_None, TEXT("Varnholt"), TEXT("Stats.Gameplay.FuseSuccessfullyReset"), FString());

void AQPCircuitSubsystem::PowerCircuit_OnFuseSet(const TArray<TObjectPtr<UQPPowerCircuit>>& circuits)
{
	for (const UQPPowerCircuit* const circuit : circuits)
	{
		if (IsValid(circuit))
		{
			RemovePowerCircuitStabilityData(circuit->GetCircuitID());
		}
	}
}

void AQPCircuitSubsystem::PowerCircuit_OnFuseReset(
	const TArray<TObjectPtr<UQPPowerCircuit>>& circuits, AQPPlayerController* instigator)
{
	for (const UQPPowerCircuit* const circuit : circuits)
	{
		if (!IsValid(circuit))
		{
			continue;
		}
		const int32 circuitID = circuit->GetCircuitID();
		FPowerCircuitFuseStabilityData& watch = mPowerCircuitStabilityData.FindOrAdd(circuitID);
		watch.FuseResetInstigator = instigator;
		watch.CircuitID = circuitID;
		GetWorldTimerManager().SetTimer(watch.TimerHandle,
			FTimerDelegate::CreateWeakLambda(this,
				[this, circuitID]
				{
					const FPowerCircuitFuseStabilityData* const held = mPowerCircuitStabilityData.Find(circuitID);
					AQPPlayerController* const player = held ? held->FuseResetInstigator.Get() : nullptr;
					mPowerCircuitStabilityData.Remove(circuitID);
					if (Cast<UQPPowerCircuit>(FindCircuit(circuitID)))
					{
						OnPowerCircuitStable(player);
					}
				}),
			FMath::Max(mPowerCircuitStabilityTimeRequirement, UE_KINDA_SMALL_NUMBER), false);
	}
}

void AQPCircuitSubsystem::OnPowerCircuitStable(AQPPlayerController* instigator) const
{
	if (IsValid(instigator))
	{
		USignalrySubsystem::Tell(GetGameInstance(), FuseSuccessfullyReset, {instigator});
	}
}

void AQPCircuitSubsystem::RemovePowerCircuitStabilityData(int32 circuitID)
{
	if (FPowerCircuitFuseStabilityData* const watch = mPowerCircuitStabilityData.Find(circuitID))
	{
		GetWorldTimerManager().ClearTimer(watch->TimerHandle);
		mPowerCircuitStabilityData.Remove(circuitID);
	}
}

// Priority switches

void AQPCircuitSubsystem::PowerCircuit_RegisterPriorityPowerSwitchInfo(AQPPriorityPowerSwitchInfo* info)
{
	if (HasAuthority())
	{
		mPriorityPowerSwitchInfos.Add(info);
	}
	mOnPowerPrioritySwitchAddedDelegate.Broadcast(info);
}

void AQPCircuitSubsystem::PowerCircuit_UnregisterPriorityPowerSwitchInfo(AQPPriorityPowerSwitchInfo* info)
{
	if (HasAuthority())
	{
		info->OnRemoved();
	}
	mPriorityPowerSwitchInfos.Remove(info);
}

TArray<AQPPriorityPowerSwitchInfo*> AQPCircuitSubsystem::PowerCircuit_GetPriorityPowerSwitchInfos() const
{
	TArray<AQPPriorityPowerSwitchInfo*> infos;
	for (AQPPriorityPowerSwitchInfo* const info : mPriorityPowerSwitchInfos)
	{
		if (IsValid(info))
		{
			infos.Add(info);
		}
	}
	return infos;
}

void AQPCircuitSubsystem::PowerCircuit_SetPrioritySwitchGroupOn(int32 priority, bool isOn)
{
	if (!HasAuthority() || priority < 0)
	{
		return;
	}
	for (AQPPriorityPowerSwitchInfo* const info : PowerCircuit_GetPriorityPowerSwitchInfos())
	{
		if (info->GetPriority() == priority)
		{
			info->SetSwitchOn(isOn);
		}
	}
}

void AQPCircuitSubsystem::PowerCircuit_SortPriorityPowerSwitchInfos(TArray<AQPPriorityPowerSwitchInfo*>& inout_infos) const
{
	inout_infos.Sort([](const AQPPriorityPowerSwitchInfo& first, const AQPPriorityPowerSwitchInfo& second)
		{ return first.GetSwitchName().Compare(second.GetSwitchName(), ESearchCase::IgnoreCase) < 0; });
}
