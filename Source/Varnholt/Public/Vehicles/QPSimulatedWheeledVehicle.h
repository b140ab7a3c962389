#pragma once

#include "GameFramework/Actor.h"
#include "QPSimulatedWheeledVehicle.generated.h"

class USkeletalMeshComponent;

/** Mesh with which content can show a simulated truck to all players, however far away it is. Content moves it on each computer. */
UCLASS()
class VARNHOLT_API AQPSimulatedWheeledVehicle : public AActor
{
	GENERATED_BODY()
public:
	AQPSimulatedWheeledVehicle();

private:
	UPROPERTY(VisibleAnywhere)
	TObjectPtr<USkeletalMeshComponent> mMesh;
};
