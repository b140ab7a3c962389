#include "Power/QPPowerCircuitGroup.h"

#include "Engine/Canvas.h"
#include "Machines/QPBuildableGenerator.h"
#include "Player/QPPlayerController.h"
#include "Power/QPBatteryInfo.h"
#include "Power/QPBuildablePriorityPowerSwitch.h"
#include "Power/QPCircuitSubsystem.h"
#include "Power/QPPowerCircuit.h"
#include "Power/QPPowerInfoComponent.h"

/** Tolerances for comparing power values, because sums of many small floats are never exact. */
static constexpr float Slack = 1.001f;
static constexpr float Nothing = 1e-8f;

void UQPPowerCircuitGroup::PushCircuit(UQPCircuit* circuit)
{
	mCircuits.Add(CastChecked<UQPPowerCircuit>(circuit));
}

void UQPPowerCircuitGroup::Reset()
{
	mCircuits.Reset();
	mPrioritySwitches.Reset();
	mSecondsUntilCount = 0;
	mLastAvailablePower = 0;
}

void UQPPowerCircuitGroup::VisitCircuitBridge(AQPBuildableCircuitBridge* circuitBridge)
{
	circuitBridge->AcceptCircuitGroup(this);
}

void UQPPowerCircuitGroup::RegisterPrioritySwitch(AQPBuildablePriorityPowerSwitch* prioritySwitch)
{
	mPrioritySwitches.Add(prioritySwitch);
}

/** Calls the function for each valid power info in a range. Prefetches the next ones, because they are scattered in memory. */
template <typename FunctionType>
static void ForEachInfo(const TArray<TObjectPtr<UQPPowerInfoComponent>>& infos, int32 first, int32 count, FunctionType&& function)
{
	constexpr int32 distance = 8;
	for (int32 index = first; index < infos.Num() && index < first + count; ++index)
	{
		if (index + distance < infos.Num())
		{
			const UQPPowerInfoComponent* const next = infos[index + distance];
			__builtin_prefetch(next);
			__builtin_prefetch(reinterpret_cast<const char*>(next) + sizeof(UActorComponent));
			__builtin_prefetch(reinterpret_cast<const char*>(next) + sizeof(UActorComponent) + 64);
		}
		if (UQPPowerInfoComponent* const info = infos[index]; IsValid(info))
		{
			function(*info);
		}
	}
}

// Consumption and capacity

UQPPowerCircuit::FPowerSums UQPPowerCircuitGroup::AddUp(const UQPPowerCircuit& circuit, int32 row)
{
	UQPPowerCircuit::FPowerSums sums;
	ForEachInfo(circuit.mPowerInfos, row * UQPPowerCircuit::InfosPerSum, UQPPowerCircuit::InfosPerSum,
		[&sums](const UQPPowerInfoComponent& info)
		{
			sums.TargetConsumption += info.mTargetConsumption;
			sums.MaximumConsumption += info.mMaximumTargetConsumption;
			sums.BaseProduction += info.mBaseProduction + (info.mIsFullBlast ? info.mDynamicProductionCapacity : 0);
			sums.DynamicCapacity += info.mIsFullBlast ? 0 : info.mDynamicProductionCapacity;
			sums.BoostFactor += info.mProductionBoostFactor;
			sums.HasGenerators |= info.mDynamicProductionCapacity != 0;
			sums.HasBatteries |= info.mBatteryInfo != nullptr;
		});
	return sums;
}

float UQPPowerCircuitGroup::CountCapacityBehindFuse() const
{
	float capacity = 0;
	for (const UQPPowerCircuit* const circuit : mCircuits)
	{
		ForEachInfo(circuit->mPowerInfos, 0, circuit->mPowerInfos.Num(),
			[&capacity](const UQPPowerInfoComponent& info)
			{
				const AQPBuildableGenerator* const generator = Cast<AQPBuildableGenerator>(info.GetOwner());
				capacity += !generator                        ? info.mBaseProduction
							: generator->IsProductionPaused() ? 0.f
															  : generator->GetReadyCapacity();
			});
	}
	return capacity;
}

void UQPPowerCircuitGroup::AddUpCircuits()
{
	mBatterySumPowerStore = mBatterySumPowerStoreCapacity = 0;
	mHasBatteries = false;
	mIsFuseTriggered = true;
	mIsAnyFuseTriggered = false;
	// Adds up in local variables instead of members, because the compiler can keep them in registers.
	float consumption = 0, maximumConsumption = 0, baseProduction = 0, dynamicCapacity = 0, boostFactor = 0;
	for (UQPPowerCircuit* const circuit : mCircuits)
	{
		for (int32 index = 0; index < circuit->mSums.Num(); ++index)
		{
			UQPPowerCircuit::FPowerSums& sums = circuit->mSums[index];
			if (Exchange(circuit->mOutdatedSums[index], uint8(0)))
			{
				sums = AddUp(*circuit, index);
			}
			consumption += sums.TargetConsumption;
			maximumConsumption += sums.MaximumConsumption;
			baseProduction += sums.BaseProduction;
			dynamicCapacity += sums.DynamicCapacity;
			boostFactor += sums.BoostFactor;
			mHasBatteries |= sums.HasBatteries;
		}
		mIsFuseTriggered &= circuit->mIsFuseTriggered;
		mIsAnyFuseTriggered |= circuit->mIsFuseTriggered;
	}
	mPowerConsumption = consumption;
	mMaximumPowerConsumption = maximumConsumption;
	mBaseProduction = baseProduction;
	mDynamicProductionCapacity = dynamicCapacity;
	mProductionBoostFactor = boostFactor;
	if (Exchange(mHasBatteries, false))
	{
		ForEachActiveBattery(
			[this](const UQPBatteryInfo& battery)
			{
				mHasBatteries = true;
				mBatterySumPowerStore += battery.mPowerStore;
				mBatterySumPowerStoreCapacity += battery.mPowerStoreCapacity;
			});
	}
}

bool UQPPowerCircuitGroup::PreTickCircuitGroup(float deltaTime)
{
	AddUpCircuits();
	if (!mCircuits.IsEmpty() && mCircuits[0]->IsNoPowerCheatOn())
	{
		if (mIsAnyFuseTriggered)
		{
			ResetFuses(nullptr);
			mIsFuseTriggered = mIsAnyFuseTriggered = false;
		}
		mBaseProduction = FMath::Max(mBaseProduction, mPowerConsumption);
		return false;
	}

	const float capacity = mBaseProduction + mDynamicProductionCapacity;
	mBoostProductionCapacity = capacity * mProductionBoostFactor;
	if (!mIsAnyFuseTriggered)
	{
		mPowerProductionCapacity = capacity + mBoostProductionCapacity;
		mSecondsUntilCount = 1;
	}
	else if ((mSecondsUntilCount -= deltaTime) <= 0)
	{
		mPowerProductionCapacity = CountCapacityBehindFuse() * (1 + mProductionBoostFactor);
		mSecondsUntilCount = 1;
	}
	for (UQPPowerCircuit* const circuit : mCircuits)
	{
		circuit->mPowerProductionCapacity = mPowerProductionCapacity;
		circuit->mMaximumPowerConsumption = mMaximumPowerConsumption;
		circuit->mProductionBoostFactor = mProductionBoostFactor;
	}
	if (mIsAnyFuseTriggered || mPowerProductionCapacity <= Nothing)
	{
		return false;
	}
	// The output of batteries is not limited. They can supply their whole energy within this one frame.
	const double reach = (mBatterySumPowerStore * 3600 / deltaTime + mPowerProductionCapacity) * Slack;
	return reach < mPowerConsumption && TryTurnOffPrioritySwitch();
}

bool UQPPowerCircuitGroup::TryTurnOffPrioritySwitch()
{
	int32 highest = 0;
	for (const TWeakObjectPtr<AQPBuildablePriorityPowerSwitch>& prioritySwitch : mPrioritySwitches)
	{
		check(prioritySwitch.IsValid());
		if (prioritySwitch->IsSwitchOn())
		{
			highest = FMath::Max(highest, prioritySwitch->GetPriority());
		}
	}
	if (highest == 0)
	{
		return false;
	}
	for (const TWeakObjectPtr<AQPBuildablePriorityPowerSwitch>& prioritySwitch : mPrioritySwitches)
	{
		if (prioritySwitch->IsSwitchOn() && prioritySwitch->GetPriority() == highest)
		{
			prioritySwitch->SetSwitchOn(false);
		}
	}
	if (AQPCircuitSubsystem* const subsystem = Cast<AQPCircuitSubsystem>(GetOuter()))
	{
		subsystem->PowerCircuit_OnPrioritySwitchesTurnedOff(highest);
	}
	return true;
}

// Distribution of the power

void UQPPowerCircuitGroup::TickCircuitGroup(float deltaTime)
{
	for (UQPPowerCircuit* const circuit : mCircuits)
	{
		circuit->TickCircuit(deltaTime);
	}
	check(mCircuits.Num() > 0);
	TickPowerCircuitGroup(deltaTime);
}

void UQPPowerCircuitGroup::TickPowerCircuitGroup(float deltaTime)
{
	const float boost = mProductionBoostFactor;
	const float consumption = mPowerConsumption;
	float boostProduced = boost * mBaseProduction;
	float production = mBaseProduction + boostProduced;

	// If the base production is not enough, generators with a variable output produce what is missing.
	float demand = 0;
	if (production < consumption && mDynamicProductionCapacity > 0)
	{
		const float extra = FMath::Min((boost + 1) * mDynamicProductionCapacity, consumption - production);
		const float unboosted = extra / (boost + 1);
		production += extra;
		boostProduced += extra - unboosted;
		demand = unboosted / mDynamicProductionCapacity;
	}
	const float intoBatteries = TickBatteries(deltaTime, production - consumption, mIsAnyFuseTriggered);
	float available = production - intoBatteries;

	// The fuse blows if there is not enough power. Without production, it blows only if the output of the batteries has decreased.
	const bool holds =
		!mIsAnyFuseTriggered && ((production <= 0 && available >= mLastAvailablePower) || available * Slack >= consumption);
	if (!mIsFuseTriggered && !holds)
	{
		BlowFuse();
	}
	if (mIsFuseTriggered)
	{
		production = boostProduced = demand = 0;
		available = intoBatteries;
	}
	const bool hasPower = FMath::Abs(available) > Nothing;
	if (!hasPower || mIsFuseTriggered)
	{
		mPowerConsumption = 0;
	}

	const float boostPerFactor = boost > 0 ? boostProduced / boost : 0;
	for (UQPPowerCircuit* const circuit : mCircuits)
	{
		const UQPPowerCircuit::FAnswer last =
			Exchange(circuit->mLastAnswer, {demand, boostPerFactor, mIsFuseTriggered, hasPower});
		const bool isOther = last.IsFuseTriggered != mIsFuseTriggered || last.HasPower != hasPower;
		for (int32 row = 0; row < circuit->mSums.Num(); ++row)
		{
			UQPPowerCircuit::FPowerSums& sums = circuit->mSums[row];
			if (!Exchange(sums.NeedsAnswer, false) && !isOther && !(sums.HasGenerators && last.Demand != demand) &&
				!(sums.BoostFactor != 0 && last.BoostPerFactor != boostPerFactor))
			{
				continue;
			}
			ForEachInfo(circuit->mPowerInfos, row * UQPPowerCircuit::InfosPerSum, UQPPowerCircuit::InfosPerSum,
				[&](UQPPowerInfoComponent& info)
				{
					const float actualConsumption = hasPower && !mIsFuseTriggered ? info.mTargetConsumption : 0;
					info.UpdateSimulationData(info.mIsFullBlast && !mIsFuseTriggered ? 1.f : demand, actualConsumption,
						mIsFuseTriggered, actualConsumption > 0.99f * info.mTargetConsumption,
						info.mProductionBoostFactor * boostPerFactor);
				});
		}
		circuit->SetHasPower(hasPower && !mIsFuseTriggered);
		circuit->mPowerConsumed = mPowerConsumption;
		circuit->mPowerProduced = production;
		circuit->mBoostProduced = boostProduced;
		circuit->mIsFuseTriggered = mIsFuseTriggered;
		circuit->UpdateStatsGeneral();
		circuit->UpdateStatsGraph();
	}
	mLastAvailablePower = available;
}

// Batteries

template <typename FunctionType>
void UQPPowerCircuitGroup::ForEachActiveBattery(FunctionType&& function) const
{
	for (const UQPPowerCircuit* const circuit : mCircuits)
	{
		for (int32 row = 0; row < circuit->mSums.Num(); ++row)
		{
			if (circuit->mSums[row].HasBatteries)
			{
				ForEachInfo(circuit->mPowerInfos, row * UQPPowerCircuit::InfosPerSum, UQPPowerCircuit::InfosPerSum,
					[&](const UQPPowerInfoComponent& info)
					{
						if (UQPBatteryInfo* const battery = info.mBatteryInfo; battery && battery->IsActive())
						{
							function(*battery);
						}
					});
			}
		}
	}
}

float UQPPowerCircuitGroup::TickBatteries(float deltaTime, float netPower, bool isFuseTriggered)
{
	if (!mHasBatteries)
	{
		for (UQPPowerCircuit* const circuit : mCircuits)
		{
			circuit->mHasBatteries = false;
			circuit->mBatterySumPowerStore = circuit->mBatterySumPowerStoreCapacity = circuit->mBatterySumPowerInput = 0;
			circuit->mPowerStoreAtBatteryDepletionStart = 0;
		}
		return 0;
	}
	ForEachActiveBattery([](UQPBatteryInfo& battery) { battery.mPowerInput = 0; });

	const double hours = deltaTime / 3600.;
	float storeAtStart = mCircuits[0]->mPowerStoreAtBatteryDepletionStart;
	float sinceWarning = mCircuits[0]->mTimeSinceLastWarning + deltaTime;
	FBatteryFlow flow;
	if (!isFuseTriggered && netPower < 0 && mBatterySumPowerStore > 0)
	{
		storeAtStart = storeAtStart == 0 ? float(mBatterySumPowerStore) : storeAtStart;
		flow = DrainBatteries(hours, -netPower);
		WarnOfDepletion(storeAtStart, sinceWarning);
	}
	else if (!isFuseTriggered && netPower > 0)
	{
		storeAtStart = 0;
		flow = ChargeBatteries(hours, netPower);
	}

	for (UQPPowerCircuit* const circuit : mCircuits)
	{
		circuit->mHasBatteries = true;
		circuit->mBatterySumPowerStore = float(mBatterySumPowerStore);
		circuit->mBatterySumPowerStoreCapacity = float(mBatterySumPowerStoreCapacity);
		circuit->mBatterySumPowerInput = float(flow.Power);
		circuit->mPowerStoreAtBatteryDepletionStart = storeAtStart;
		circuit->mTimeSinceLastWarning = sinceWarning;
		if (flow.Power != 0)
		{
			(flow.Power < 0 ? circuit->mTimeToBatteriesEmpty : circuit->mTimeToBatteriesFull) = float(flow.SecondsLeft);
		}
	}
	return float(flow.Power);
}

UQPPowerCircuitGroup::FBatteryFlow UQPPowerCircuitGroup::DrainBatteries(double hours, float wanted)
{
	// Each battery supplies the same fraction of its charge, so that all become empty at the same time.
	const double needed = wanted * hours;
	const bool isEnough = mBatterySumPowerStore >= needed;
	const double share = isEnough ? needed / mBatterySumPowerStore : 1;
	ForEachActiveBattery(
		[&](UQPBatteryInfo& battery)
		{
			const double drained = battery.mPowerStore * share;
			battery.mPowerStore -= drained;
			battery.mPowerInput = float(-drained / hours);
		});
	const double given = isEnough ? double(wanted) : mBatterySumPowerStore / hours;
	mBatterySumPowerStore *= 1 - share;
	return {-given, mBatterySumPowerStore / given * 3600};
}

UQPPowerCircuitGroup::FBatteryFlow UQPPowerCircuitGroup::ChargeBatteries(double hours, float offered)
{
	int32 numHungry = 0;
	float limit = 0;
	ForEachActiveBattery(
		[&](const UQPBatteryInfo& battery)
		{
			if (battery.mPowerStore < battery.mPowerStoreCapacity)
			{
				++numHungry;
				// The limit of the first battery applies to all.
				limit = limit == 0 ? battery.mPowerInputCapacity : limit;
			}
		});
	const double rate = numHungry > 0 ? FMath::Min(double(offered) / numHungry, double(limit)) : 0;
	if (rate <= 0)
	{
		return {};
	}
	double secondsLeft = 0;
	mBatterySumPowerStore = 0;
	ForEachActiveBattery(
		[&](UQPBatteryInfo& battery)
		{
			if (battery.mPowerStore < battery.mPowerStoreCapacity)
			{
				battery.mPowerStore = FMath::Min(battery.mPowerStore + rate * hours, double(battery.mPowerStoreCapacity));
				battery.mPowerInput = float(rate);
				secondsLeft = FMath::Max(secondsLeft, (battery.mPowerStoreCapacity - battery.mPowerStore) / rate * 3600);
			}
			mBatterySumPowerStore += battery.mPowerStore;
		});
	return {limit >= offered / numHungry ? double(offered) : rate * numHungry, secondsLeft};
}

void UQPPowerCircuitGroup::WarnOfDepletion(float& inout_storeAtStart, float& inout_sinceWarning) const
{
	AQPCircuitSubsystem* const subsystem = Cast<AQPCircuitSubsystem>(GetOuter());
	const float depletion = float((inout_storeAtStart - mBatterySumPowerStore) / mBatterySumPowerStoreCapacity);
	if (!subsystem || depletion <= subsystem->mCriticalBatteryDepletionPercent)
	{
		return;
	}
	if (inout_sinceWarning / 60 > subsystem->mMinimumBatteryWarningInterval)
	{
		subsystem->PowerCircuit_OnCriticalBatteryDepletion(depletion);
		inout_sinceWarning = 0;
	}
	inout_storeAtStart = float(mBatterySumPowerStore);
}

void UQPPowerCircuitGroup::BlowFuse()
{
	mIsFuseTriggered = mIsAnyFuseTriggered = true;
	for (UQPPowerCircuit* const circuit : mCircuits)
	{
		if (!Exchange(circuit->mIsFuseTriggered, true))
		{
			circuit->StatFuseTriggered();
			circuit->UpdateStatsGeneral();
			circuit->PinStatsGraphPoint();
		}
	}
	if (AQPCircuitSubsystem* const subsystem = Cast<AQPCircuitSubsystem>(GetOuter()))
	{
		subsystem->PowerCircuit_OnFuseSet(mCircuits);
	}
}

void UQPPowerCircuitGroup::ResetFuses(AQPPlayerController* instigator)
{
	for (UQPPowerCircuit* const circuit : mCircuits)
	{
		circuit->mIsFuseTriggered = false;
	}
	if (AQPCircuitSubsystem* const subsystem = Cast<AQPCircuitSubsystem>(GetOuter()))
	{
		subsystem->PowerCircuit_OnFuseReset(mCircuits, instigator);
	}
}

void UQPPowerCircuitGroup::DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo&, float&, float&, float indent)
{
	TArray<FString> circuits;
	for (const UQPPowerCircuit* const circuit : mCircuits)
	{
		circuits.Add(FString::FromInt(circuit->GetCircuitID()));
	}
	TArray<FString> switches;
	for (const TWeakObjectPtr<AQPBuildablePriorityPowerSwitch>& prioritySwitch : mPrioritySwitches)
	{
		if (prioritySwitch.IsValid())
		{
			const AQPBuildablePriorityPowerSwitch* const object = prioritySwitch.Get();
			switches.Add(
				TEXT("'") +
				(IQPBuildingTagInterface::Execute_HasBuildingTag(object) ? IQPBuildingTagInterface::Execute_GetBuildingTag(object)
																		 : object->GetName()) +
				TEXT("'"));
		}
	}
	FDisplayDebugManager& lines = canvas->DisplayDebugManager;
	lines.DrawString(FString::Printf(TEXT("Circuits: %s"), *FString::Join(circuits, TEXT(", "))), indent);
	lines.DrawString(FString::Printf(TEXT("Switches: %s"), *FString::Join(switches, TEXT(", "))), indent);
}
