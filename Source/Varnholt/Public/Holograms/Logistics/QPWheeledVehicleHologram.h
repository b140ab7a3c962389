#pragma once

#include "Holograms/Logistics/QPVehicleHologram.h"
#include "QPWheeledVehicleHologram.generated.h"

/** Preview of a truck, which is spawned above the ground and drops onto its wheels */
UCLASS()
class VARNHOLT_API AQPWheeledVehicleHologram : public AQPVehicleHologram
{
	GENERATED_BODY()
protected:
	void CheckValidPlacement() override;
	FTransform GetVehicleTransform() const override
	{
		return FTransform(GetActorQuat(), GetActorLocation() + FVector(0, 0, 100), GetActorScale3D());
	}
};
