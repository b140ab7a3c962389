#include "Power/QPPriorityPowerSwitchInfo.h"

#include "Net/Replication.h"
#include "Power/QPBuildablePriorityPowerSwitch.h"
#include "Power/QPCircuit.h"
#include "Power/QPCircuitSubsystem.h"

AQPPriorityPowerSwitchInfo::AQPPriorityPowerSwitchInfo()
{
	bReplicates = true;
	bAlwaysRelevant = true;
}

void AQPPriorityPowerSwitchInfo::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPPriorityPowerSwitchInfo, mSwitchName);
	DOREPLIFETIME(AQPPriorityPowerSwitchInfo, mSwitchPriority);
	DOREPLIFETIME(AQPPriorityPowerSwitchInfo, mIsSwitchOn);
	DOREPLIFETIME(AQPPriorityPowerSwitchInfo, mCircuitGroupID0);
	DOREPLIFETIME(AQPPriorityPowerSwitchInfo, mCircuitGroupID1);
}

void AQPPriorityPowerSwitchInfo::Init(AQPBuildablePriorityPowerSwitch* prioritySwitch)
{
	check(prioritySwitch);
	check(!HasActorBegunPlay());
	mPrioritySwitch = prioritySwitch;
}

void AQPPriorityPowerSwitchInfo::BeginPlay()
{
	Super::BeginPlay();
	if (AQPCircuitSubsystem* const subsystem = AQPCircuitSubsystem::Get(GetWorld()))
	{
		subsystem->PowerCircuit_RegisterPriorityPowerSwitchInfo(this);
	}
	if (AQPBuildablePriorityPowerSwitch* const building = mPrioritySwitch.Get(); building && HasAuthority())
	{
		building->mOnBuildingTagChanged.AddDynamic(this, &AQPPriorityPowerSwitchInfo::OnSwitchBuildingTagChanged);
		building->mOnIsSwitchOnChanged.AddDynamic(this, &AQPPriorityPowerSwitchInfo::OnIsSwitchOnChanged);
		building->mOnPriorityChanged.AddDynamic(this, &AQPPriorityPowerSwitchInfo::OnSwitchPriorityChanged);
		building->mOnCircuitsChanged.AddDynamic(this, &AQPPriorityPowerSwitchInfo::OnCircuitsChanged);
		OnSwitchBuildingTagChanged(false, FString());
		OnIsSwitchOnChanged();
		OnSwitchPriorityChanged(building->GetPriority());
	}
}

void AQPPriorityPowerSwitchInfo::EndPlay(const EEndPlayReason::Type reason)
{
	if (AQPCircuitSubsystem* const subsystem = AQPCircuitSubsystem::Get(GetWorld()))
	{
		subsystem->PowerCircuit_UnregisterPriorityPowerSwitchInfo(this);
	}
	Super::EndPlay(reason);
}

// Changes that players make in the user interface

void AQPPriorityPowerSwitchInfo::SetPriority(int32 priority)
{
	if (mPrioritySwitch.IsValid())
	{
		mPrioritySwitch->SetPriority(priority);
	}
}

void AQPPriorityPowerSwitchInfo::SetSwitchOn(bool isOn)
{
	if (mPrioritySwitch.IsValid())
	{
		mPrioritySwitch->SetSwitchOn(isOn);
	}
}

// Copies of the switch's name, state and priority for the user interface

void AQPPriorityPowerSwitchInfo::OnSwitchBuildingTagChanged(bool, const FString&)
{
	const AQPBuildablePriorityPowerSwitch* const building = mPrioritySwitch.Get();
	mSwitchName = building && IQPBuildingTagInterface::Execute_HasBuildingTag(building)
					  ? IQPBuildingTagInterface::Execute_GetBuildingTag(building)
					  : FString();
	mOnSwitchNameChangedDelegate.Broadcast(mSwitchName);
}

void AQPPriorityPowerSwitchInfo::OnIsSwitchOnChanged()
{
	mIsSwitchOn = mPrioritySwitch.IsValid() ? mPrioritySwitch->IsSwitchOn() : mIsSwitchOn;
	mOnIsSwitchOnChangedDelegate.Broadcast(mIsSwitchOn);
}

void AQPPriorityPowerSwitchInfo::OnSwitchPriorityChanged(int32 newPriority)
{
	mSwitchPriority = newPriority;
	mOnSwitchPriorityChangedDelegate.Broadcast(mSwitchPriority);
}

void AQPPriorityPowerSwitchInfo::OnCircuitsChanged()
{
	const AQPCircuitSubsystem* const subsystem = AQPCircuitSubsystem::Get(GetWorld());
	const auto findGroup = [subsystem](int32 circuitID)
	{
		const UQPCircuit* const circuit = subsystem ? subsystem->FindCircuit(circuitID) : nullptr;
		return circuit ? circuit->GetCircuitGroupID() : INDEX_NONE;
	};
	const AQPBuildablePriorityPowerSwitch* const building = mPrioritySwitch.Get();
	mCircuitGroupID0 = building ? findGroup(building->GetCircuitID0()) : INDEX_NONE;
	mCircuitGroupID1 = building ? findGroup(building->GetCircuitID1()) : INDEX_NONE;
	mOnCircuitsChangedDelegate.Broadcast(mCircuitGroupID0, mCircuitGroupID1);
}
