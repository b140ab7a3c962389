// Production cycle of a machine

#include "Buildables/QPBuildableSubsystem.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Inventory/QPInventoryComponent.h"
#include "Machines/QPBuildableFactory.h"
#include "Machines/QPProductionStatus.h"
#include "Power/QPCircuitSubsystem.h"
#include "Power/QPPowerInfoComponent.h"
#include "VarnholtLog.h"

void AQPBuildableFactory::Factory_Tick(float dt)
{
	Super::Factory_Tick(dt);
	if (mIsSimulated)
	{
		mTimeSinceStartStopProducing += dt;
		mDidProduceThisTick = false;
		SetHasPower(Factory_HasPower());
		// Also checks GetIsDismantled, because some buildings keep their power when they are dismantled.
		const bool canRun = !GetIsDismantled() && (mHasPower || !RunsOnPower());
		if (canRun && !mIsProductionPaused)
		{
			if (mShouldCollectInput)
			{
				Factory_CollectInput();
			}
			if (mShouldPullPipeInput)
			{
				Factory_PullPipeInput(dt);
			}
			if (mShouldPushPipeOutput)
			{
				Factory_PushPipeOutput(dt);
			}
		}

		const bool canProduce = canRun && CanProduce();
		if (Factory_IsProducing())
		{
			if (canProduce)
			{
				mDidProduceThisTick = true;
				Factory_TickProducing(dt);
			}
			else if (!canRun || mTimeSinceStartStopProducing >= mMinimumProducingTime)
			{
				mTimeSinceStartStopProducing = 0;
				Factory_StopProducing();
			}
		}
		else if (canProduce && mTimeSinceStartStopProducing >= mMinimumStoppedTime)
		{
			mTimeSinceStartStopProducing = 0;
			if (mCanEverMonitorProductivity)
			{
				SetProductivityMonitorEnabled(true);
			}
			Factory_StartProducing();
		}
		if (mProductivityMonitorEnabled)
		{
			TickProductivity(dt);
		}
	}
	if (AQPBuildableSubsystem::IsLastFactorySubStep() &&
		(GetProductionIndicatorStatus() != mCachedProductionState || mHasPower != mReportedHasPower ||
			mIsProducing != mReportedIsProducing))
	{
		TellSoon();
	}
}

TArray<UQPFactoryConnectionComponent*> AQPBuildableFactory::FindBeltInputs() const
{
	TArray<UQPFactoryConnectionComponent*> inputs;
	ForEachComponent<UQPFactoryConnectionComponent>(false,
		[&inputs](UQPFactoryConnectionComponent* connection)
		{
			if (connection->GetDirection() == EFactoryConnectionDirection::FCD_INPUT)
			{
				inputs.Add(connection);
			}
		});
	return inputs;
}

void AQPBuildableFactory::CollectFromBelts()
{
	mFactoryInputConnections = FindBeltInputs();
	UpdateShouldCollectInput();
}

void AQPBuildableFactory::Factory_CollectInto(UQPInventoryComponent* inventory)
{
	for (UQPFactoryConnectionComponent* const connection : mFactoryInputConnections)
	{
		connection->Factory_TakeOffered([inventory](const FInventoryItem& item)
			{ return inventory->HasEnoughSpaceForItem(item); },
			[inventory](const FInventoryItem& item) { inventory->AddItem(item); });
	}
}

void AQPBuildableFactory::OnFactoryConnectionChanged(UQPFactoryConnectionComponent* connection)
{
	Super::OnFactoryConnectionChanged(connection);
	if (mFactoryInputConnections.Num() > 0)
	{
		UpdateShouldCollectInput();
	}
}

void AQPBuildableFactory::UpdateShouldCollectInput()
{
	// Content that implements the event may also take items from elsewhere.
	const bool isScripted = ImplementsEvent(TEXT("Factory_CollectInput"));
	mShouldCollectInput = mFactoryInputConnections.ContainsByPredicate(
		[isScripted](const UQPFactoryConnectionComponent* input) { return isScripted || input->IsConnected(); });
}

bool AQPBuildableFactory::Factory_HasPower() const
{
	return GCheatNoPower || (mPowerInfo && mPowerInfo->HasPower() && !mPowerInfo->IsFuseTriggered());
}

void AQPBuildableFactory::Factory_StartProducing()
{
	SetIsProducing(true);
	if (mCurrentPotential != mPendingPotential)
	{
		SetCurrentPotential(mPendingPotential);
	}
	if (mCurrentProductionBoost != mPendingProductionBoost)
	{
		SetCurrentProductionBoost(mPendingProductionBoost);
	}
	RecalculateProducingPowerConsumption();
	if (ImplementsEvent(TEXT("Factory_ReceiveStartProducing")))
	{
		ScheduleTaskOnMainThread([this] { Factory_ReceiveStartProducing(); });
	}
}

void AQPBuildableFactory::Factory_TickProducing(float dt)
{
	if (mImplementsTickEvent)
	{
		ScheduleTaskOnMainThread([this, dt] { Factory_ReceiveTickProducing(dt); });
	}
}

void AQPBuildableFactory::Factory_StopProducing()
{
	SetIsProducing(false);
	if (mPowerInfo)
	{
		mPowerInfo->SetTargetConsumption(GetIdlePowerConsumption());
	}
	if (ImplementsEvent(TEXT("Factory_ReceiveStopProducing")))
	{
		ScheduleTaskOnMainThread([this] { Factory_ReceiveStopProducing(); });
	}
}

void AQPBuildableFactory::Factory_ProductionCycleCompleted(float overProductionRate)
{
	if (mCurrentPotential != mPendingPotential)
	{
		SetCurrentPotential(mPendingPotential);
	}
	if (mCurrentProductionBoost != mPendingProductionBoost)
	{
		SetCurrentProductionBoost(mPendingProductionBoost);
	}
	RecalculateProducingPowerConsumption();
}

void AQPBuildableFactory::SetHasPower(bool hasPower)
{
	if (hasPower != mHasPower)
	{
		mHasPower = hasPower;
		MarkChanged(mHasPower);
	}
}

void AQPBuildableFactory::SetIsProducing(bool isProducing)
{
	if (isProducing != mIsProducing)
	{
		mIsProducing = isProducing;
		MarkChanged(mIsProducing);
	}
}

void AQPBuildableFactory::SetIsProductionPaused(bool isPaused)
{
	if (!HasAuthority())
	{
		UE_LOG(LogFactory, Warning, TEXT("%s::SetIsProductionPaused, called with HasAutority() == false."), *GetName());
		return;
	}
	if (isPaused == mIsProductionPaused)
	{
		return;
	}
	mIsProductionPaused = isPaused;
	MarkChanged(mIsProductionPaused);
	if (mCanEverMonitorProductivity)
	{
		SetProductivityMonitorEnabled(!isPaused);
	}
	mOnHasStandbyChanged.Broadcast(isPaused);
}

// Production status, and notifications when it changes

EProductionStatus AQPBuildableFactory::GetProductionIndicatorStatus() const
{
	if (IsProducing())
	{
		return mIsOverclocked ? EProductionStatus::IS_PRODUCING_WITH_CRYSTAL : EProductionStatus::IS_PRODUCING;
	}
	return mHasPower && IsConfigured() ? EProductionStatus::IS_STANDBY : EProductionStatus::IS_ERROR;
}

void AQPBuildableFactory::TellOfChanges()
{
	Super::TellOfChanges();
	const EProductionStatus status = GetProductionIndicatorStatus();
	if (Exchange(mCachedProductionState, status) != status)
	{
		mOnProductionStatusChanged.Broadcast(status);
	}
	if (Exchange(mReportedHasPower, mHasPower) != mHasPower)
	{
		mOnHasPowerChanged.Broadcast(mHasPower);
		OnHasPowerChanged_Native(mHasPower);
	}
	if (Exchange(mReportedIsProducing, mIsProducing) != mIsProducing)
	{
		mOnHasProductionChanged.Broadcast(mIsProducing);
		OnIsProducingChanged_Native(mIsProducing);
	}
}

void AQPBuildableFactory::SetProductivityMonitorEnabled(bool enabled)
{
	if (enabled != mProductivityMonitorEnabled)
	{
		mLastProductivityMeasurementProduceDuration = mLastProductivityMeasurementDuration =
			mDefaultProductivityMeasurementDuration;
		mProductivityMonitorEnabled = enabled;
		mCurrentProductivityMeasurementProduceDuration = mCurrentProductivityMeasurementDuration = 0;
		SetCurrentProductivity(enabled ? 255 : 0);
	}
}

void AQPBuildableFactory::TickProductivity(float dt)
{
	mCurrentProductivityMeasurementProduceDuration += mDidProduceThisTick ? dt : 0;
	mCurrentProductivityMeasurementDuration += dt;
	// If content sets the duration to 0, each tick is a measurement of its own.
	const float duration = FMath::Max(mDefaultProductivityMeasurementDuration, UE_SMALL_NUMBER);
	if (mCurrentProductivityMeasurementDuration > duration)
	{
		mLastProductivityMeasurementProduceDuration = Exchange(mCurrentProductivityMeasurementProduceDuration, 0.f);
		mLastProductivityMeasurementDuration = Exchange(mCurrentProductivityMeasurementDuration, 0.f);
	}
	const float weight = mCurrentProductivityMeasurementDuration / duration;
	const float last = mLastProductivityMeasurementProduceDuration / mLastProductivityMeasurementDuration;
	// Productivity of the current measurement times `weight`. The duration of the measurement cancels out of this product.
	const float current = mCurrentProductivityMeasurementProduceDuration / duration;
	// Clamped because a damaged save may contain any durations.
	SetCurrentProductivity(uint8(FMath::Clamp(last * (1 - weight) + current, 0.f, 1.f) * 255));
}

void AQPBuildableFactory::SetCurrentProductivity(uint8 productivity)
{
	if (productivity != mCurrentProductivity)
	{
		mCurrentProductivity = productivity;
		MarkShownValueDirty(TEXT("mCurrentProductivity"));
		Notify(&AQPBuildableFactory::OnRep_CurrentProductivity);
	}
}
