#include "Railways/QPRailroadRemoteCallObject.h"

#include "Character/QPCharacterPlayer.h"
#include "Net/Replication.h"
#include "Player/QPServerCall.h"
#include "Railways/QPRailroadVehicle.h"
#include "Railways/QPTrain.h"

void UQPRailroadRemoteCallObject::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(UQPRailroadRemoteCallObject, mForceNetField_UQPRailroadRemoteCallObject, COND_InitialOnly);
}

/**
 * Returns true if `place` is near a vehicle of the train, or near the hologram that shows the vehicle on the track. The limit is large,
 * because derailed vehicles lie elsewhere on each computer.
 */
static bool IsBeside(const FVector& place, const AQPTrain& train)
{
	constexpr double FurthestFall = 10000;
	for (const AQPRailroadVehicle* vehicle = train.GetFirstVehicle(); vehicle; vehicle = vehicle->GetVehicleBehind())
	{
		const FRailroadTrackPosition position = vehicle->GetTrackPosition();
		FVector hologram;
		FVector direction;
		position.GetWorldLocationAndDirection(hologram, direction);
		if (FVector::Dist(vehicle->GetActorLocation(), place) < FurthestFall ||
			(position.IsValid() && FVector::Dist(hologram, place) < FurthestFall))
		{
			return true;
		}
	}
	return false;
}

// Accepts calls from any distance, because the train actor has no location. IsBeside checks the distance to the vehicles instead.
QP_SERVER_CALL(UQPRailroadRemoteCallObject, Server_RerailTrain).FromAfar();
void UQPRailroadRemoteCallObject::Server_RerailTrain_Implementation(AQPTrain* train)
{
	const AQPCharacterPlayer* const player = GetOwnerPlayerCharacter();
	if (IsValid(train) && player && IsBeside(player->GetActorLocation(), *train))
	{
		train->Rerail();
	}
}
