#include "Vehicles/QPSimulatedWheeledVehicle.h"

#include "Components/SkeletalMeshComponent.h"

AQPSimulatedWheeledVehicle::AQPSimulatedWheeledVehicle()
{
	bReplicates = true;
	bAlwaysRelevant = true;
	mMesh = CreateDefaultSubobject<USkeletalMeshComponent>(TEXT("Mesh"));
	mMesh->SetCollisionEnabled(ECollisionEnabled::NoCollision);
	SetRootComponent(mMesh);
}
