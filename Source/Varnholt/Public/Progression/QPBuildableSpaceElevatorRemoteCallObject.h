#pragma once

#include "Player/QPRemoteCallObject.h"
#include "Progression/QPBuildableSpaceElevator.h"
#include "Progression/QPProjectAssembly.h"
#include "QPBuildableSpaceElevatorRemoteCallObject.generated.h"

/** Sends a player's requests for the space elevator to the server. The server ignores players who cannot reach the elevator. */
UCLASS()
class VARNHOLT_API UQPBuildableSpaceElevatorRemoteCallObject : public UQPRemoteCallObject
{
	GENERATED_BODY()
public:
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	/** The server ignores instigatingPlayer and uses the calling player. */
	UFUNCTION(Server, Reliable)
	void Server_SetSpaceElevatorState(
		AQPBuildableSpaceElevator* elevator, ESpaceElevatorState spaceElevatorState, APlayerController* instigatingPlayer);
	UFUNCTION(Server, Reliable)
	void Server_StartSpaceElevatorUpgradeTimer(AQPBuildableSpaceElevator* elevator, float time);
	UFUNCTION(NetMulticast, Reliable)
	void NetMulticast_StartSpaceElevatorUpgradeTimer(AQPBuildableSpaceElevator* elevator, float time);
	UFUNCTION(Server, Reliable)
	void Server_StoreProjectAssemblyLaunchSequenceValues(const TArray<FProjectAssemblyLaunchSequenceValue>& PAValues);

private:
	UPROPERTY(Replicated)
	bool mForceNetField_UQPBuildableSpaceElevatorRemoteCallObject = false;
};
