#pragma once

#include "Buildables/QPBuildable.h"
#include "QPBuildableLightSource.generated.h"

/** A lamp. */
UCLASS()
class VARNHOLT_API AQPBuildableLightSource : public AQPBuildable
{
	GENERATED_BODY()
public:
	float GetPowerConsumption() const { return mPowerConsumption; }

protected:
	/** While it shines. */
	UPROPERTY(EditDefaultsOnly)
	float mPowerConsumption = 1;
};
