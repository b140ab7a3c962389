#pragma once

#include "Machines/QPBuildableFactory.h"
#include "QPBuildableGenerator.generated.h"

/** Feeds power into its circuit. */
UCLASS()
class VARNHOLT_API AQPBuildableGenerator : public AQPBuildableFactory
{
	GENERATED_BODY()
public:
	/** As configured. */
	UFUNCTION(BlueprintPure)
	float GetDefaultPowerProductionCapacity() const { return mPowerProduction; }

protected:
	UPROPERTY(EditDefaultsOnly)
	float mPowerProduction = 0;
};
