#include "Railways/QPFreightWagon.h"

#include "Net/Replication.h"
#include "Components/StaticMeshComponent.h"
#include "GameFramework/DamageType.h"
#include "Interface/QPInteractWidget.h"
#include "Inventory/QPInventoryComponent.h"
#include "Railways/QPRailroadVehicleMovementComponent.h"

const FName AQPFreightWagon::CargoMeshComponentName = TEXT("CargoMesh");

void AQPFreightWagon::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(AQPFreightWagon, mCargoMeshComponentDerailedTransform, COND_InitialOnly);
}
