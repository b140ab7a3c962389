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
 * Returns true if `place` is near a derailed vehicle, or near its position on the track, where players see a hologram of it. The limit is
 * large, because derailed vehicles lie elsewhere on each computer.
 */
static bool IsBeside(const FVector& place, const AQPTrain& train)
{
	constexpr double FurthestFall = 10000;
	for (const AQPRailroadVehicle* vehicle = train.GetFirstVehicle(); vehicle; vehicle = vehicle->GetVehicleBehind())
	{
		FVector onTrack;
		FVector direction;
		vehicle->GetTrackPosition().GetWorldLocationAndDirection(onTrack, direction);
		if (FMath::Min(FVector::Dist(vehicle->GetActorLocation(), place), FVector::Dist(onTrack, place)) < FurthestFall)
		{
			return true;
		}
	}
	return false;
}

// Accepts calls from any distance, because the train actor has no location. IsBeside checks the distance instead.
QP_SERVER_CALL(UQPRailroadRemoteCallObject, Server_RerailTrain).FromAfar();
void UQPRailroadRemoteCallObject::Server_RerailTrain_Implementation(AQPTrain* train)
{
	const AQPCharacterPlayer* const player = GetOwnerPlayerCharacter();
	if (IsValid(train) && player && IsBeside(player->GetActorLocation(), *train))
	{
		train->Rerail();
	}
}
