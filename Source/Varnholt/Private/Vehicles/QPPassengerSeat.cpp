#include "Vehicles/QPPassengerSeat.h"

#include "Camera/PlayerCameraManager.h"
#include "Character/QPCharacterPlayer.h"
#include "GameFramework/PlayerController.h"
#include "Net/Replication.h"
#include "Vehicles/QPVehicle.h"

void AQPPassengerSeat::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPPassengerSeat, mOuterVehicle);
}

void AQPPassengerSeat::Tick(float deltaSeconds)
{
	Super::Tick(deltaSeconds);
	const APlayerController* const player = GetController<APlayerController>();
	if (!player || !IsValid(mDriver.Get()) || !mDriver->IsLocallyControlled())
	{
		return;
	}
	UpdateCamera(deltaSeconds);
	if (IsNetMode(NM_Client) && player->PlayerCameraManager)
	{
		player->PlayerCameraManager->bShouldSendClientSideCameraUpdate = true;
	}
}
