#include "Railways/QPLocomotive.h"

#include "Net/Replication.h"
#include "Power/QPPowerConnectionComponent.h"
#include "Power/QPPowerInfoComponent.h"
#include "Railways/QPLocomotiveMovementComponent.h"

void AQPLocomotive::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPLocomotive, mHasPower);
	DOREPLIFETIME(AQPLocomotive, mHeadlightMode);
}

UQPRailroadVehicleMovementComponent* AQPLocomotive::GetRailroadVehicleMovementComponent() const
{
	return mVehicleMovement;
}
