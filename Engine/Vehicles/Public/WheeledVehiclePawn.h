#pragma once

#include "GameFramework/Pawn.h"
#include "WheeledVehiclePawn.generated.h"

class UChaosVehicleMovementComponent;
class USkeletalMeshComponent;

/** Vehicle with wheels. Consists of a physically simulated mesh and a movement component. */
UCLASS(Blueprintable)
class ENGINE_API AWheeledVehiclePawn : public APawn
{
	GENERATED_BODY()

public:
	explicit AWheeledVehiclePawn(const FObjectInitializer& initializer = FObjectInitializer::Get());

	USkeletalMeshComponent* GetMesh() const { return Mesh; }
	UChaosVehicleMovementComponent* GetVehicleMovementComponent() const { return VehicleMovementComponent; }
	UPawnMovementComponent* GetMovementComponent() const override;

	static const FName VehicleMovementComponentName;
	static const FName VehicleMeshComponentName;

private:
	UPROPERTY(VisibleDefaultsOnly)
	TObjectPtr<USkeletalMeshComponent> Mesh;
	UPROPERTY(VisibleDefaultsOnly)
	TObjectPtr<UChaosVehicleMovementComponent> VehicleMovementComponent;
};
