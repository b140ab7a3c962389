#pragma once

#include "Buildables/QPBuildable.h"
#include "QPBuildableFactory.generated.h"

/** A building that works in the factory pass. */
UCLASS()
class VARNHOLT_API AQPBuildableFactory : public AQPBuildable
{
	GENERATED_BODY()
public:
	/** While producing, as configured. */
	UFUNCTION(BlueprintPure)
	float GetDefaultProducingPowerConsumption() const { return mPowerConsumption; }

protected:
	UPROPERTY(EditDefaultsOnly)
	float mPowerConsumption = 0;
};
