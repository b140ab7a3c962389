#include "Progression/QPBuildableSpaceElevatorRemoteCallObject.h"

#include "Character/QPCharacterPlayer.h"
#include "Net/Replication.h"
#include "Player/QPPlayerController.h"
#include "Player/QPServerCall.h"
#include "Progression/QPGamePhaseManager.h"

bool UQPBuildableSpaceElevatorRemoteCallObject::CanUse(const AQPBuildableSpaceElevator* elevator) const
{
	const AQPCharacterPlayer* const player = GetOwnerPlayerCharacter();
	return player && player->IsAliveAndWell() && player->CanReach(elevator);
}

QP_SERVER_CALL(UQPBuildableSpaceElevatorRemoteCallObject, Server_SetSpaceElevatorState);
void UQPBuildableSpaceElevatorRemoteCallObject::Server_SetSpaceElevatorState_Implementation(
	AQPBuildableSpaceElevator* elevator, ESpaceElevatorState spaceElevatorState, APlayerController*)
{
	if (CanUse(elevator) && spaceElevatorState <= ESpaceElevatorState::ESES_Send)
	{
		elevator->SetSpaceElevatorState(spaceElevatorState, GetOwnerPlayerController());
	}
}

QP_SERVER_CALL(UQPBuildableSpaceElevatorRemoteCallObject, Server_StartSpaceElevatorUpgradeTimer);
void UQPBuildableSpaceElevatorRemoteCallObject::Server_StartSpaceElevatorUpgradeTimer_Implementation(
	AQPBuildableSpaceElevator* elevator, float time)
{
	if (CanUse(elevator) && FMath::IsFinite(time) && time >= 0.f)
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

QP_SERVER_CALL(UQPBuildableSpaceElevatorRemoteCallObject, Server_StoreProjectAssemblyLaunchSequenceValues);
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
