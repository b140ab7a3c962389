#pragma once

#include "GameFramework/Volume.h"
#include "QPAmbientVolume.generated.h"

/** A part of the level with sounds of its own. Listed in the world settings while it is there. */
UCLASS()
class VARNHOLT_API AQPAmbientVolume : public AVolume
{
	GENERATED_BODY()
public:
	void PostRegisterAllComponents() override;
	void PostUnregisterAllComponents() override;
};
