#pragma once

#include "GameFramework/PhysicsVolume.h"
#include "QPWaterVolume.generated.h"

/** A lake or a piece of the sea: whoever is in it swims. Listed in the world settings while it is there. */
UCLASS()
class VARNHOLT_API AQPWaterVolume : public APhysicsVolume
{
	GENERATED_BODY()
public:
	AQPWaterVolume();

	void PostRegisterAllComponents() override;
	void PostUnregisterAllComponents() override;
};
