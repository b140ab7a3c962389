#include "Power/QPBuildableCircuitSwitch.h"

#include "Machines/QPProductionStatus.h"
#include "Net/Replication.h"

AQPBuildableCircuitSwitch::AQPBuildableCircuitSwitch() {}

void AQPBuildableCircuitSwitch::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPBuildableCircuitSwitch, mIsSwitchOn);
	DOREPLIFETIME(AQPBuildableCircuitSwitch, mHasBuildingTag);
	DOREPLIFETIME(AQPBuildableCircuitSwitch, mBuildingTag);
}

void AQPBuildableCircuitSwitch::BeginPlay()
{
	Super::BeginPlay();
	TellSubsystemOfChange();
	BroadcastProductionStatus();
}

void AQPBuildableCircuitSwitch::TakePlaceOf(const AQPBuildable& old, TSubclassOf<UQPRecipe> recipe)
{
	Super::TakePlaceOf(old, recipe);
	if (const AQPBuildableCircuitSwitch* const other = Cast<AQPBuildableCircuitSwitch>(&old))
	{
		mIsSwitchOn = other->mIsSwitchOn;
		mHasBuildingTag = other->mHasBuildingTag;
		mBuildingTag = other->mBuildingTag;
	}
}

void AQPBuildableCircuitSwitch::SetSwitchOn(bool isOn)
{
	if (isOn != mIsSwitchOn)
	{
		mIsSwitchOn = isOn;
		MarkChanged(mIsSwitchOn);
		TellSubsystemOfChange();
		OnRep_IsSwitchOn();
	}
}

void AQPBuildableCircuitSwitch::SetBuildingTag_Implementation(const FString& buildingTag)
{
	if (!mBuildingTag.Equals(buildingTag))
	{
		mBuildingTag = buildingTag;
		MarkChanged(mBuildingTag);
		OnRep_BuildingTag();
	}
}

void AQPBuildableCircuitSwitch::SetHasBuildingTag_Implementation(bool hasBuildingTag)
{
	if (hasBuildingTag != mHasBuildingTag)
	{
		mHasBuildingTag = hasBuildingTag;
		MarkChanged(mHasBuildingTag);
		OnRep_HasBuildingTag();
	}
}

void AQPBuildableCircuitSwitch::OnRep_IsSwitchOn()
{
	OnIsSwitchOnChanged();
	mOnIsSwitchOnChanged.Broadcast();
	BroadcastProductionStatus();
}

void AQPBuildableCircuitSwitch::OnRep_IsBridgeConnected()
{
	OnIsSwitchConnectedChanged();
	mOnIsConnectedChanged.Broadcast();
	BroadcastProductionStatus();
}

void AQPBuildableCircuitSwitch::OnRep_BuildingTag()
{
	OnBuildingTagChanged(mHasBuildingTag, mBuildingTag);
	mOnBuildingTagChanged.Broadcast(mHasBuildingTag, mBuildingTag);
}

void AQPBuildableCircuitSwitch::BroadcastProductionStatus()
{
	mOnProductionStatusChanged.Broadcast(!mIsBridgeConnected ? EProductionStatus::IS_ERROR
										 : mIsSwitchOn       ? EProductionStatus::IS_PRODUCING
															 : EProductionStatus::IS_STANDBY);
}
