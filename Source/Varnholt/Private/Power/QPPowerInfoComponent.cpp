#include "Power/QPPowerInfoComponent.h"

#include "Engine/Canvas.h"
#include "Net/Core/PushModel/PushModel.h"
#include "Net/Replication.h"
#include "Power/QPBatteryInfo.h"
#include "Power/QPCircuitSubsystem.h"
#include "Power/QPPowerCircuit.h"
#include "VarnholtLog.h"

UQPPowerInfoComponent::UQPPowerInfoComponent()
{
	SetIsReplicatedByDefault(true);
}

void UQPPowerInfoComponent::SetProductionBoostFactor(float boostFactor)
{
	const bool isValid = boostFactor >= 0;
	UE_CLOG(!isValid, LogPower, Warning, TEXT("Power production boost factor must be a positive number"));
	Set(mProductionBoostFactor, isValid ? boostFactor : 0.f, TEXT("mProductionBoostFactor"));
}

void UQPPowerInfoComponent::InitializeBatteryInfo(float powerStoreCapacity, float powerInputCapacity)
{
	if (AQPCircuitSubsystem* const subsystem = AQPCircuitSubsystem::Get(GetWorld()))
	{
		mBatteryInfo = NewObject<UQPBatteryInfo>(subsystem);
		mBatteryInfo->mPowerStoreCapacity = powerStoreCapacity;
		mBatteryInfo->mPowerInputCapacity = powerInputCapacity;
		TellCircuit();
	}
}

UQPPowerCircuit* UQPPowerInfoComponent::GetPowerCircuit() const
{
	const AQPCircuitSubsystem* const subsystem = AQPCircuitSubsystem::Get(GetWorld());
	return subsystem ? Cast<UQPPowerCircuit>(subsystem->FindCircuit(mCircuitID)) : nullptr;
}

void UQPPowerInfoComponent::SetCircuitID(int32 circuitID)
{
	UE_LOG(
		LogPower, Verbose, TEXT("%s::SetCircuitID, old circuit is '%i', new circuit is '%i'"), *GetName(), mCircuitID, circuitID);
	const bool isMoving = mCircuitID != INDEX_NONE && circuitID != INDEX_NONE;
	mCircuitID = circuitID;
	mIndexInCircuit = circuitID == INDEX_NONE ? INDEX_NONE : mIndexInCircuit;
	MARK_PROPERTY_DIRTY_FROM_NAME(UQPPowerInfoComponent, mCircuitID, this);
	// When circuits are merged, buildings move directly to another circuit. They keep their power until the new circuit distributes power
	// again.
	if (!isMoving)
	{
		UpdateSimulationData(0, 0, false, false, 0);
		TellCircuit();
	}
}

bool UQPPowerInfoComponent::IsFuseOfCircuitTriggered() const
{
	const UQPPowerCircuit* const circuit = GetPowerCircuit();
	return circuit && circuit->IsFuseTriggered();
}

void UQPPowerInfoComponent::OnRegister()
{
	Super::OnRegister();
	mIsSimulated = !GetOwner() || GetOwner()->HasAuthority();
}

void UQPPowerInfoComponent::OnUnregister()
{
	TellCircuit();
	Super::OnUnregister();
}

void UQPPowerInfoComponent::TellCircuit()
{
	if (UQPPowerCircuit* const circuit = mCircuit.Get())
	{
		circuit->OnInfoChanged(mIndexInCircuit);
	}
}

void UQPPowerInfoComponent::SetOutput(float& member, float value, const TCHAR* name)
{
	constexpr float Tolerance = 0.0001f;
	if (FMath::Abs(member - value) >= Tolerance)
	{
		member = value;
		mPropertyReplicator.MarkPropertyDirty(name);
	}
}

void UQPPowerInfoComponent::UpdateSimulationData(float dynamicProductionDemandFactor, float actualConsumption,
	bool isFuseTriggered, bool hasPower, float actualProductionBoost)
{
	SetOutput(mDynamicProductionDemandFactor, dynamicProductionDemandFactor, TEXT("mDynamicProductionDemandFactor"));
	SetOutput(mActualConsumption, actualConsumption, TEXT("mActualConsumption"));
	SetOutput(mActualProductionBoost, actualProductionBoost, TEXT("mActualProductionBoost"));
	if (mIsFuseTriggered != isFuseTriggered)
	{
		mIsFuseTriggered = isFuseTriggered;
		mPropertyReplicator.MarkPropertyDirty(TEXT("mIsFuseTriggered"));
	}
	if (mHasPower != hasPower)
	{
		mHasPower = hasPower;
		mOnHasPowerChanged.ExecuteIfBound(this);
		mPropertyReplicator.MarkPropertyDirty(TEXT("mHasPower"));
	}
}

// Replication

void UQPPowerInfoComponent::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	const FDoRepLifetimeParams pushed{.bIsPushBased = true};
	DOREPLIFETIME_WITH_PARAMS(UQPPowerInfoComponent, mCircuitID, pushed);
	DOREPLIFETIME_WITH_PARAMS(UQPPowerInfoComponent, mPropertyReplicator, pushed);
}

void UQPPowerInfoComponent::GetConditionalReplicatedProps(TArray<FQPCondReplicatedProperty>& out_properties) const
{
	for (const TCHAR* const name :
		{TEXT("mTargetConsumption"), TEXT("mMaximumTargetConsumption"), TEXT("mActualConsumption"), TEXT("mBaseProduction"),
			TEXT("mDynamicProductionCapacity"), TEXT("mDynamicProductionDemandFactor"), TEXT("mIsFuseTriggered"),
			TEXT("mIsFullBlast"), TEXT("mHasPower"), TEXT("mProductionBoostFactor"), TEXT("mActualProductionBoost")})
	{
		out_properties.Emplace(StaticClass(), name);
	}
}

bool UQPPowerInfoComponent::IsPropertyRelevantForConnection(UNetConnection* connection, const FProperty*) const
{
	const IQPConditionalReplicationInterface* const owner =
		Cast<IQPConditionalReplicationInterface>(mReplicationRelevancyOwner.Get());
	return !owner || owner->IsPropertyRelevantForConnection(connection, nullptr);
}

void UQPPowerInfoComponent::SetReplicationRelevancyOwner(UObject* owner)
{
	checkf(!HasAnyFlags(RF_NeedInitialization),
		TEXT("UQPPowerInfoComponent::SetReplicationRelevancyOwner should not be called in the Object Constructor. Call it in "
			 "PostInitProperties instead."));
	if (IsTemplate() || mReplicationRelevancyOwner == owner)
	{
		return;
	}
	if (const IQPConditionalReplicationInterface* const former =
			Cast<IQPConditionalReplicationInterface>(mReplicationRelevancyOwner.Get()))
	{
		former->OnInvalidateRelevantPropertiesCache().Remove(mRelevancyOwnerHandle);
	}
	const IQPConditionalReplicationInterface* const decider = Cast<IQPConditionalReplicationInterface>(owner);
	mReplicationRelevancyOwner = decider ? owner : nullptr;
	mPropertyReplicator.InvalidateRelevantPropertiesCache();
	if (decider)
	{
		mRelevancyOwnerHandle = decider->OnInvalidateRelevantPropertiesCache().AddUObject(
			this, &UQPPowerInfoComponent::OnRelevancyOwnerInvalidatedRelevantPropertiesCache);
	}
}

void UQPPowerInfoComponent::OnRelevancyOwnerInvalidatedRelevantPropertiesCache()
{
	mPropertyReplicator.InvalidateRelevantPropertiesCache();
}

void UQPPowerInfoComponent::DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo&, float&, float&)
{
	FDisplayDebugManager& lines = canvas->DisplayDebugManager;
	const auto describe = [](bool value) { return value ? TEXT("true") : TEXT("false"); };
	lines.DrawString(GetName());
	lines.DrawString(
		FString::Printf(TEXT("  Circuit: %s\n"), IsConnected() ? *FString::FromInt(mCircuitID) : TEXT("Not connected")));
	if (mTargetConsumption > 0)
	{
		lines.DrawString(FString::Printf(TEXT("  Power Consumption (Target/Max/Actual): %.2f/%.2f/%.2f\n"), mTargetConsumption,
			mMaximumTargetConsumption, mActualConsumption));
	}
	if (mBaseProduction > 0 || mDynamicProductionCapacity > 0)
	{
		lines.DrawString(FString::Printf(
			TEXT("  Power Production (Base/Dynamic/Demand/FullBlast/FuseOK/ Total): %.2f/%.2f/%.2f/%s/%s/ %.2f\n"),
			mBaseProduction, mDynamicProductionCapacity, mDynamicProductionDemandFactor, describe(mIsFullBlast),
			describe(!mIsFuseTriggered), mBaseProduction + GetRegulatedDynamicProduction()));
	}
}
