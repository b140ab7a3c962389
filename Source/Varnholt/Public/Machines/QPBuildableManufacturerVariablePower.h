#pragma once

#include "Machines/QPBuildableManufacturer.h"
#include "QPBuildableManufacturerVariablePower.generated.h"

/** A manufacturer whose draw goes up and down with each cycle. */
UCLASS()
class VARNHOLT_API AQPBuildableManufacturerVariablePower : public AQPBuildableManufacturer
{
	GENERATED_BODY()
public:
	// For players to read; the machine works out its draw itself.

	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mEstimatedMininumPowerConsumption = 0;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mEstimatedMaximumPowerConsumption = 0;
};
