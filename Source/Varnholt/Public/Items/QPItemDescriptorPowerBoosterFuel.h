#pragma once

#include "Items/QPItemDescriptor.h"
#include "QPItemDescriptorPowerBoosterFuel.generated.h"

/** Fuel that increases the power of a whole circuit while a power booster burns it. */
UCLASS()
class VARNHOLT_API UQPItemDescriptorPowerBoosterFuel : public UQPItemDescriptor
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintPure)
	static float GetBoostPercentage(TSubclassOf<UQPItemDescriptorPowerBoosterFuel> inClass);
	/** Seconds for which one unit burns. */
	UFUNCTION(BlueprintPure)
	static float GetBoostDuration(TSubclassOf<UQPItemDescriptorPowerBoosterFuel> inClass);

protected:
	UPROPERTY(EditDefaultsOnly)
	float mBoostPercentage = 0;
	UPROPERTY(EditDefaultsOnly)
	float mBoostDuration = 0;
};
