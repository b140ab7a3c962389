#include "WheeledVehiclePawn.h"

#include "ChaosWheeledVehicleMovementComponent.h"
#include "Components/SkeletalMeshComponent.h"

const FName AWheeledVehiclePawn::VehicleMovementComponentName(TEXT("VehicleMovementComp"));
const FName AWheeledVehiclePawn::VehicleMeshComponentName(TEXT("VehicleMesh"));

AWheeledVehiclePawn::AWheeledVehiclePawn(const FObjectInitializer& initializer) : Super(initializer)
{
	Mesh = CreateDefaultSubobject<USkeletalMeshComponent>(VehicleMeshComponentName);
	Mesh->SetCollisionProfileName(TEXT("Vehicle"));
	Mesh->BodyInstance.bSimulatePhysics = true;
	RootComponent = Mesh;
	VehicleMovementComponent = CreateDefaultSubobject<UChaosWheeledVehicleMovementComponent>(VehicleMovementComponentName);
	VehicleMovementComponent->SetUpdatedComponent(Mesh);
}

UPawnMovementComponent* AWheeledVehiclePawn::GetMovementComponent() const
{
	return VehicleMovementComponent;
}
