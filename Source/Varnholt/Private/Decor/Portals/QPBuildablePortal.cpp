#include "Decor/Portals/QPBuildablePortal.h"

#include "Curves/CurveFloat.h"
#include "Decor/Portals/QPBuildablePortalSatellite.h"
#include "Inventory/QPInventoryComponent.h"
#include "Net/Replication.h"
#include "VarnholtLog.h"

AQPBuildablePortal::AQPBuildablePortal(const FObjectInitializer& initializer) : Super(initializer)
{
	mFuelInventory = CreateDefaultSubobject<UQPInventoryComponent>(TEXT("FuelInventory"));
	mFuelInventory->SetIsReplicatedByDefault(true);
	mFuelInventory->SetDefaultSize(1);
}

void AQPBuildablePortal::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	const FDoRepLifetimeParams pushed{.bIsPushBased = true};
	DOREPLIFETIME_WITH_PARAMS(AQPBuildablePortal, mHeatUpComplete, pushed);
	DOREPLIFETIME_WITH_PARAMS(AQPBuildablePortal, mCurrentHeatUpProgress, pushed);
}

void AQPBuildablePortal::GetConditionalReplicatedProps(TArray<FQPCondReplicatedProperty>& out_properties) const
{
	Super::GetConditionalReplicatedProps(out_properties);
	out_properties.Emplace(AQPBuildablePortal::StaticClass(), TEXT("mCurrentProductionProgress"));
	out_properties.Emplace(AQPBuildablePortal::StaticClass(), TEXT("mCurrentProductionCycleTime"));
}

void AQPBuildablePortal::BeginPlay()
{
	WarnOfMissingSettings();
	mFuelInventory->SetReplicationRelevancyOwner(this);
	Super::BeginPlay();
	if (HasAuthority())
	{
		mFuelInventory->SetAllowedItemOnIndex(0, mFuelItemClass);
		mFuelInventory->AddArbitrarySlotSize(0, mFuelSlotSize);
		mFuelInventory->mNativeSlotChangedDelegate.AddUObject(this, &AQPBuildablePortal::OnFuelInventorySlotUpdated);
		CollectFromBelts();
		UpdateHasEnoughFuel();
	}
}

void AQPBuildablePortal::WarnOfMissingSettings() const
{
	static TSet<const UClass*> told;
	const bool isComplete = mHeatUpCycleTime > 0 && mHeatUpFuelConsumptionCurve && mHeatUpPowerConsumptionCurve;
	if (!isComplete && !told.Contains(GetClass()))
	{
		told.Add(GetClass());
		UE_LOG(LogFactory, Warning, TEXT("%s says nothing of the time, fuel or power that its portals need to heat up."),
			*GetClass()->GetName());
	}
}

EQPPortalLinkCandidateState AQPBuildablePortal::CanLinkToPortal(const AQPBuildablePortalBase* other) const
{
	return Cast<AQPBuildablePortalSatellite>(other) ? Super::CanLinkToPortal(other)
													: EQPPortalLinkCandidateState::NotSatellitePortal;
}

void AQPBuildablePortal::OnLinkedPortalDisconnected(AQPBuildablePortalBase* otherPortal)
{
	Super::OnLinkedPortalDisconnected(otherPortal);
	mLinkedPortalDisconnectCooldownTimeLeft = mPortalDisconnectedCooldownTime;
}

// Fuel (factory worker threads)

void AQPBuildablePortal::UpdateHasEnoughFuel()
{
	mCachedHasEnoughFuelForProduce = mFuelInventory->HasItems(mFuelItemClass, GetMinFuelToStart(mTrippedProductionStop));
}

float AQPBuildablePortal::GetBurningTime(float heatUpTime) const
{
	const float rate = mHeatUpFuelConsumptionCurve ? mHeatUpFuelConsumptionCurve->GetFloatValue(heatUpTime) : 0.f;
	return 60 / ((rate > 0 ? rate : 1) * GetCurrentPotential());
}

float AQPBuildablePortal::GetFuelTimeLeft() const
{
	float time = mCurrentProductionCycleTime * (1 - mCurrentProductionProgress);
	for (int32 count = mFuelInventory->GetNumItems(mFuelItemClass); count > 0; --count)
	{
		time += GetBurningTime(FMath::Min(GetElapsedHeatUpTime() + time * GetCurrentPotential(), mHeatUpCycleTime));
	}
	return time;
}

void AQPBuildablePortal::SetBurning(float progress, float cycleTime)
{
	mCurrentProductionProgress = progress;
	mCurrentProductionCycleTime = cycleTime;
	MarkShownValueDirty(TEXT("mCurrentProductionProgress"));
	MarkShownValueDirty(TEXT("mCurrentProductionCycleTime"));
}

bool AQPBuildablePortal::TryBurnNext(float progress)
{
	if (!mFuelInventory->HasItems(mFuelItemClass, 1))
	{
		return false;
	}
	mFuelInventory->Remove(mFuelItemClass, 1);
	SetBurning(progress, GetBurningTime(GetElapsedHeatUpTime()));
	return true;
}

void AQPBuildablePortal::RunOutOfFuel()
{
	SetBurning(0, 0);
	mTrippedProductionStop = true;
	UpdateHasEnoughFuel();
}

float AQPBuildablePortal::CalcProductionCycleTimeForPotential(float potential) const
{
	return potential > 0 ? GetDefaultProductionCycleTime() / potential : 0.f;
}

// Production (factory worker threads)

bool AQPBuildablePortal::CanProduce_Implementation() const
{
	return Super::CanProduce_Implementation() && mLinkedPortal && mLinkedPortalDisconnectCooldownTimeLeft <= 0 &&
		   (mCurrentProductionCycleTime > 0 || mCachedHasEnoughFuelForProduce) &&
		   mLinkedPortal->GetCachedFactoryTickData_ThreadSafe().mCachedHasPower;
}

void AQPBuildablePortal::SetHeatUp(float progress, bool isComplete)
{
	mCurrentHeatUpProgress = progress;
	mHeatUpComplete = isComplete;
	MarkChanged(mCurrentHeatUpProgress, mHeatUpComplete);
}

void AQPBuildablePortal::Factory_Tick(float dt)
{
	Super::Factory_Tick(dt);
	if (mLinkedPortalDisconnectCooldownTimeLeft > 0)
	{
		mLinkedPortalDisconnectCooldownTimeLeft -= FMath::Min(mLinkedPortalDisconnectCooldownTimeLeft, dt);
	}
}

void AQPBuildablePortal::Factory_StartProducing()
{
	Super::Factory_StartProducing();
	mTrippedProductionStop = false;
	if (!TryBurnNext(0))
	{
		UE_LOG(LogFactory, Warning,
			TEXT("Portal %s attempt to Start Producing while not having enough fuel for a single production cycle"), *GetName());
		RunOutOfFuel();
	}
}

void AQPBuildablePortal::Factory_TickProducing(float dt)
{
	Super::Factory_TickProducing(dt);
	if (!mHeatUpComplete)
	{
		const float step = mHeatUpCycleTime > 0 ? GetCurrentPotential() / mHeatUpCycleTime * dt : 1.f;
		const float progress = FMath::Min(mCurrentHeatUpProgress + step, 1.f);
		SetHeatUp(progress, progress >= 1);
		if (mHeatUpComplete)
		{
			ScheduleTaskOnMainThread([this] { HeatUpCycleCompleted_MainThread(); });
		}
		UpdatePowerTarget();
	}
	else if (!mIsPortalTraversable)
	{
		// The portals have not opened yet, for example because the other portal had no power when heating up was complete.
		ScheduleTaskOnMainThread([this] { TryOpen(); });
	}
	if (mCurrentProductionCycleTime > 0)
	{
		mCurrentProductionProgress += dt / mCurrentProductionCycleTime;
		MarkShownValueDirty(TEXT("mCurrentProductionProgress"));
		while (mCurrentProductionProgress >= 1 && mCurrentProductionCycleTime > 0)
		{
			Factory_ProductionCycleCompleted(mCurrentProductionProgress - 1);
		}
	}
}

void AQPBuildablePortal::Factory_ProductionCycleCompleted(float overProductionRate)
{
	Super::Factory_ProductionCycleCompleted(overProductionRate);
	if (!TryBurnNext(overProductionRate))
	{
		RunOutOfFuel();
	}
}

void AQPBuildablePortal::Factory_StopProducing()
{
	Super::Factory_StopProducing();
	const bool wasHeatedUp = mHeatUpComplete;
	SetHeatUp(0, false);
	RunOutOfFuel();
	ScheduleTaskOnMainThread([this, wasHeatedUp] { StopProducing_MainThread(wasHeatedUp); });
}

// Opening and closing (game thread)

void AQPBuildablePortal::TryOpen()
{
	if (mHeatUpComplete && !mIsPortalTraversable && mLinkedPortal && mLinkedPortal->HasPower())
	{
		MakePortalTraversable();
	}
}

void AQPBuildablePortal::HeatUpCycleCompleted_MainThread()
{
	TryOpen();
	TellOfHeat(mHeatUpComplete);
}

void AQPBuildablePortal::StopProducing_MainThread(bool wasHeatedUp)
{
	if (mLinkedPortal && HasAuthority())
	{
		ResetPortalTraversable();
	}
	if (wasHeatedUp)
	{
		TellOfHeat(false);
	}
}

void AQPBuildablePortal::TellOfHeat(bool isHeatedUp)
{
	const auto callBlueprintEvent = [isHeatedUp](AQPBuildablePortalBase& portal)
	{
		if (isHeatedUp)
		{
			portal.ReceiveHeatUpComplete();
		}
	};
	// Called twice, so that the Blueprint can act both before and after the listeners of this portal.
	callBlueprintEvent(*this);
	mOnHeatUpStateChanged.Broadcast(isHeatedUp);
	callBlueprintEvent(*this);
	if (mLinkedPortal)
	{
		mLinkedPortal->mOnHeatUpStateChanged.Broadcast(isHeatedUp);
		callBlueprintEvent(*mLinkedPortal);
	}
}

// Power

float AQPBuildablePortal::GetProducingPowerConsumptionBase_ForPortal() const
{
	return mHeatUpComplete || !mHeatUpPowerConsumptionCurve ? Super::GetProducingPowerConsumptionBase_ForPortal()
															: mHeatUpPowerConsumptionCurve->GetFloatValue(GetElapsedHeatUpTime());
}

float AQPBuildablePortal::GetMaximumPowerConsumption() const
{
	float lowest = 0;
	float highest = 0;
	if (mHeatUpPowerConsumptionCurve)
	{
		mHeatUpPowerConsumptionCurve->GetValueRange(lowest, highest);
	}
	return FMath::Max(Super::GetMaximumPowerConsumption(), highest);
}

void AQPBuildablePortal::FillCachedFactoryTickData(FQPPortalCachedFactoryTickData& out_data) const
{
	Super::FillCachedFactoryTickData(out_data);
	out_data.mCachedHeatUpComplete = mHeatUpComplete;
	out_data.mCachedCurrentHeatUpProgress = mCurrentHeatUpProgress;
}
