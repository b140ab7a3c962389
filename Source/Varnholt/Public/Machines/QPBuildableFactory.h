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
	/** How many stacks of a fluid one slot holds. */
	int32 GetFluidInventoryStackSizeMultiplier() const { return mFluidStackSizeMultiplier; }

protected:
	UPROPERTY(EditDefaultsOnly)
	float mPowerConsumption = 0;
	UPROPERTY(EditDefaultsOnly)
	int32 mFluidStackSizeMultiplier = 1;
};
