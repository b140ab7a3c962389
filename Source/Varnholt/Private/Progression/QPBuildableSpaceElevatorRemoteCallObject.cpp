#include "Progression/QPBuildableSpaceElevatorRemoteCallObject.h"

#include "Net/Replication.h"
#include "Player/QPPlayerController.h"
#include "Progression/QPGamePhaseManager.h"

void UQPBuildableSpaceElevatorRemoteCallObject::Server_SetSpaceElevatorState_Implementation(
	AQPBuildableSpaceElevator* elevator, ESpaceElevatorState spaceElevatorState, APlayerController*)
{
	if (IsValid(elevator))
	{
		elevator->SetSpaceElevatorState(spaceElevatorState, GetOwnerPlayerController());
	}
}

void UQPBuildableSpaceElevatorRemoteCallObject::Server_StartSpaceElevatorUpgradeTimer_Implementation(
	AQPBuildableSpaceElevator* elevator, float time)
{
	if (IsValid(elevator) && time >= 0.f)
	{
		elevator->StartSpaceElevatorUpgradeTimer(time);
	}
}

void UQPBuildableSpaceElevatorRemoteCallObject::NetMulticast_StartSpaceElevatorUpgradeTimer_Implementation(
	AQPBuildableSpaceElevator* elevator, float time)
{
	if (elevator)
	{
		elevator->StartLocalUpgradeTimer(time);
	}
}

void UQPBuildableSpaceElevatorRemoteCallObject::Server_StoreProjectAssemblyLaunchSequenceValues_Implementation(
	const TArray<FProjectAssemblyLaunchSequenceValue>& PAValues)
{
	if (AQPGamePhaseManager* const phases = AQPGamePhaseManager::Get(GetOwnerPlayerController()->GetWorld()))
	{
		for (const FProjectAssemblyLaunchSequenceValue& value : PAValues)
		{
			phases->StoreProjectAssemblyLaunchSequenceValue(value);
		}
	}
}

void UQPBuildableSpaceElevatorRemoteCallObject::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(
		UQPBuildableSpaceElevatorRemoteCallObject, mForceNetField_UQPBuildableSpaceElevatorRemoteCallObject, COND_InitialOnly);
}
