#pragma once

#include "Engine/DeveloperSettings.h"
#include "QPFactoryTickSettings.generated.h"

/** How a frame's time is cut into steps of the factory. */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPFactoryTickSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	/** The longest step, in seconds. */
	UPROPERTY(EditAnywhere, Config)
	float mMaxFactoryDeltaTime = 0.f;
	/** The most steps in a frame. Time beyond them is dropped: a slow machine has a slow factory. */
	UPROPERTY(EditAnywhere, Config)
	int32 mMaxSubsteps = 0;
};
