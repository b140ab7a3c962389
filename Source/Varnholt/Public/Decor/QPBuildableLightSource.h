#pragma once

#include "Buildables/QPBuildable.h"
#include "QPBuildableLightSource.generated.h"

/** A lamp. */
UCLASS()
class VARNHOLT_API AQPBuildableLightSource : public AQPBuildable
{
	GENERATED_BODY()
public:
	/** The palette of lights has changed. */
	virtual void OnLightColorSlotsUpdated(const TArray<FLinearColor>& colors) {}
	float GetPowerConsumption() const { return mPowerConsumption; }

protected:
	/** While it shines. */
	UPROPERTY(EditDefaultsOnly)
	float mPowerConsumption = 1;

private:
	friend class AQPBuildableSubsystem;

	/** Among all lamps. */
	int32 mIndexInLights = INDEX_NONE;
};
