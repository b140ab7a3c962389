#include "Power/QPPowerCircuit.h"

#include "Engine/Canvas.h"
#include "Framework/QPGameState.h"
#include "Net/Replication.h"
#include "Player/QPPlayerController.h"
#include "Power/QPCircuitSubsystem.h"
#include "Power/QPPowerCircuitGroup.h"
#include "Power/QPPowerConnectionComponent.h"
#include "Power/QPPowerInfoComponent.h"
#include "VarnholtLog.h"

void UQPPowerCircuit::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(UQPPowerCircuit, mIsFuseTriggered);
	DOREPLIFETIME(UQPPowerCircuit, mHasBatteries);
	DOREPLIFETIME(UQPPowerCircuit, mBatterySumPowerStore);
	DOREPLIFETIME(UQPPowerCircuit, mBatterySumPowerStoreCapacity);
	DOREPLIFETIME(UQPPowerCircuit, mBatterySumPowerInput);
	DOREPLIFETIME(UQPPowerCircuit, mTimeToBatteriesEmpty);
	DOREPLIFETIME(UQPPowerCircuit, mTimeToBatteriesFull);
	DOREPLIFETIME(UQPPowerCircuit, mMaximumPowerConsumption);
	DOREPLIFETIME(UQPPowerCircuit, mHasPower);
	DOREPLIFETIME(UQPPowerCircuit, mProductionBoostFactor);
	DOREPLIFETIME(UQPPowerCircuit, mBoostProduced);
	DOREPLIFETIME(UQPPowerCircuit, mPowerProductionCapacity);
}

void UQPPowerCircuit::GetConditionalReplicatedProps(TArray<FQPCondReplicatedProperty>& out_properties) const
{
	Super::GetConditionalReplicatedProps(out_properties);
	out_properties.Emplace(StaticClass(), TEXT("mPowerStats"));
}

// Buildings of the circuit

bool UQPPowerCircuit::IsKnown(const UQPPowerInfoComponent* info) const
{
	return mPowerInfos.IsValidIndex(info->mIndexInCircuit) && mPowerInfos[info->mIndexInCircuit] == info;
}

void UQPPowerCircuit::AddInfo(UQPPowerInfoComponent* info)
{
	info->mCircuit = this;
	info->mIndexInCircuit = mPowerInfos.Add(info);
	const int32 count = info->mIndexInCircuit / InfosPerSum + 1;
	mSums.SetNum(count);
	mOutdatedSums.SetNum(count);
	mOutdatedSums.Last() = 1;
}

void UQPPowerCircuit::OnCircuitChanged()
{
	mPowerInfos.Reset();
	mSums.Reset();
	mOutdatedSums.Reset();
	for (UQPCircuitConnectionComponent* const component : mComponents)
	{
		UQPPowerInfoComponent* const info =
			component ? CastChecked<UQPPowerConnectionComponent>(component)->GetPowerInfo() : nullptr;
		if (!info)
		{
			continue;
		}
		if (IsKnown(info))
		{
			UE_LOG(LogPower, Warning,
				TEXT("%s(CID %i)::OnCircuitRebuilt, found duplicate power info '%s::%s', this could be a building with multiple "
					 "components or a component added twice."),
				*GetName(), mCircuitID, *GetNameSafe(info->GetOwner()), *info->GetName());
			continue;
		}
		AddInfo(info);
	}
	if (const AQPCircuitSubsystem* const subsystem = GetOwningCircuitSubsystem())
	{
		mTimeSinceLastWarning = subsystem->mMinimumBatteryWarningInterval * 60;
	}
}

bool UQPPowerCircuit::OnLeafJoined(UQPCircuitConnectionComponent* component)
{
	if (mPowerInfos.IsEmpty())
	{
		return false;
	}
	UQPPowerInfoComponent* const info = CastChecked<UQPPowerConnectionComponent>(component)->GetPowerInfo();
	if (info && info->mIndexInCircuit != INDEX_NONE)
	{
		return false; // the building is already in a circuit through another connection
	}
	if (info)
	{
		AddInfo(info);
	}
	return true;
}

bool UQPPowerCircuit::OnLeafLeft(UQPCircuitConnectionComponent* component)
{
	UQPPowerInfoComponent* const info = CastChecked<UQPPowerConnectionComponent>(component)->GetPowerInfo();
	if (info && !IsKnown(info))
	{
		return false;
	}
	if (info)
	{
		OnInfoChanged(info->mIndexInCircuit);
		OnInfoChanged(mPowerInfos.Num() - 1);
		mPowerInfos.RemoveAtSwap(info->mIndexInCircuit);
		if (mPowerInfos.IsValidIndex(info->mIndexInCircuit))
		{
			mPowerInfos[info->mIndexInCircuit]->mIndexInCircuit = info->mIndexInCircuit;
		}
		info->mIndexInCircuit = INDEX_NONE;
		info->mCircuit = nullptr;
	}
	return !mPowerInfos.IsEmpty() && GetNumComponents() >= 2;
}

void UQPPowerCircuit::OnRemoved()
{
	mOnHasPowerChanged.Clear();
	while (!mListeners.IsEmpty())
	{
		if (UQPPowerConnectionComponent* const connection = mListeners.Last().GetEvenIfUnreachable())
		{
			RemoveListener(connection);
		}
		else
		{
			mListeners.Pop();
		}
	}
}

UQPCircuit* UQPPowerCircuit::SplitCircuit(AQPCircuitSubsystem* subsystem) const
{
	UQPPowerCircuit* const part = NewObject<UQPPowerCircuit>(subsystem, GetClass());
	part->mIsFuseTriggered = mIsFuseTriggered;
	part->mPowerStats = mPowerStats;
	return part;
}

UQPCircuitGroup* UQPPowerCircuit::CreateCircuitGroup(AQPCircuitSubsystem* subsystem) const
{
	return NewObject<UQPPowerCircuitGroup>(subsystem);
}

// Power and fuse

void UQPPowerCircuit::SetHasPower(bool hasPower)
{
	if (Exchange(mHasPower, hasPower) == hasPower)
	{
		return;
	}
	// Iterates backwards, because a listener may remove itself when it is informed.
	for (int32 index = mListeners.Num() - 1; index >= 0; --index)
	{
		UQPPowerConnectionComponent* const connection =
			mListeners.IsValidIndex(index) ? mListeners[index].GetEvenIfUnreachable() : nullptr;
		if (connection)
		{
			connection->OnCircuitHasPowerChanged(hasPower);
		}
	}
	mOnHasPowerChanged.Broadcast(hasPower);
}

void UQPPowerCircuit::AddListener(UQPPowerConnectionComponent* connection)
{
	connection->mObservedCircuit = this;
	connection->mIndexInListeners = mListeners.Add(connection);
}

void UQPPowerCircuit::RemoveListener(UQPPowerConnectionComponent* connection)
{
	const int32 index = Exchange(connection->mIndexInListeners, INDEX_NONE);
	connection->mObservedCircuit = nullptr;
	mListeners.RemoveAtSwap(index);
	UQPPowerConnectionComponent* const moved =
		mListeners.IsValidIndex(index) ? mListeners[index].GetEvenIfUnreachable() : nullptr;
	if (moved)
	{
		moved->mIndexInListeners = index;
	}
}

bool UQPPowerCircuit::IsNoPowerCheatOn() const
{
	const AQPGameState* const state = AQPGameState::Find(GetWorld());
	return state && state->GetCheatNoPower();
}

void UQPPowerCircuit::ResetFuse(AQPPlayerController* instigator)
{
	if (!mIsFuseTriggered)
	{
		return;
	}
	AQPCircuitSubsystem* const subsystem = GetOwningCircuitSubsystem();
	if (GetCircuitGroupID() != INDEX_NONE && subsystem)
	{
		UQPPowerCircuitGroup* const group = Cast<UQPPowerCircuitGroup>(subsystem->GetCircuitGroup(GetCircuitGroupID()));
		check(group);
		group->ResetFuses(instigator);
		return;
	}
	mIsFuseTriggered = false;
	if (subsystem)
	{
		subsystem->PowerCircuit_OnFuseReset({this}, instigator);
	}
}

void UQPPowerCircuit::DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos, float indent)
{
	Super::DisplayDebug(canvas, info, yl, yPos, indent);
	FDisplayDebugManager& lines = canvas->DisplayDebugManager;
	lines.DrawString(FString::Printf(TEXT("PowerProduced %.2f"), mPowerProduced), indent);
	lines.DrawString(FString::Printf(TEXT("PowerConsumed %.2f"), mPowerConsumed), indent);
	if (mHasBatteries)
	{
		lines.DrawString(FString::Printf(TEXT("BatterySumPowerInput %.2f"), GetBatterySumPowerInput()), indent);
		lines.DrawString(FString::Printf(TEXT("BatterySumPowerOutput %.2f"), GetBatterySumPowerOutput()), indent);
		lines.DrawString(
			FString::Printf(
				TEXT("BatterySumPowerStore / BatterySumPowerStoreCapacity (BatterySumPowerStorePercent) %.2f/%.2f (%.2f)"),
				mBatterySumPowerStore, mBatterySumPowerStoreCapacity, GetBatterySumPowerStorePercent()),
			indent);
		lines.DrawString(FString::Printf(TEXT("TimeToBatteriesEmpty %.2f"), GetTimeToBatteriesEmpty()), indent);
		lines.DrawString(FString::Printf(TEXT("TimeToBatteriesFull %.2f"), GetTimeToBatteriesFull()), indent);
	}
	lines.DrawString(FString::Printf(TEXT("MaxPowerConsumption %.2f"), mMaximumPowerConsumption), indent);
	lines.DrawString(FString::Printf(TEXT("Fuse '%s'"), mIsFuseTriggered ? TEXT("triggered") : TEXT("ok")), indent);
	lines.DrawString(FString::Printf(TEXT("PowerInfo count %i"), mPowerInfos.Num()), indent);
}
