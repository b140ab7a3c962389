#pragma once

#include "GameFramework/Volume.h"
#include "QPAtmosphereVolume.generated.h"

/** A part of the level with a sky of its own. Listed in the world settings while it is there, the most important last. */
UCLASS()
class VARNHOLT_API AQPAtmosphereVolume : public AVolume
{
	GENERATED_BODY()
public:
	float GetPriority() const { return mPriority; }

	void PostRegisterAllComponents() override;
	void PostUnregisterAllComponents() override;

private:
	UPROPERTY(EditAnywhere)
	float mPriority = 1.f;
};
