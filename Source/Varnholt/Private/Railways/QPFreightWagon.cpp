#include "Railways/QPFreightWagon.h"

#include "Net/Replication.h"
#include "Components/StaticMeshComponent.h"
#include "GameFramework/DamageType.h"
#include "Interface/QPInteractWidget.h"
#include "Inventory/QPInventoryComponent.h"
#include "Railways/QPRailroadVehicleMovementComponent.h"

void AQPFreightWagon::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(AQPFreightWagon, mCargoMeshComponentDerailedTransform, COND_InitialOnly);
}
