#pragma once

#include "FactoryTick/QPFactoryTickSettings.h"
#include "QPRailroadTickSettings.generated.h"

/** How a frame's time is cut into steps of the trains' movement. */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPRailroadTickSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	/** The longest step, in seconds. */
	UPROPERTY(EditAnywhere, Config)
	float mMaxDeltaTime = 0.05f;
	/** The most steps in a frame. Time beyond them is dropped: on a slow machine trains are slow. */
	UPROPERTY(EditAnywhere, Config)
	int32 mMaxSubsteps = 3;

	static FFactorySteps CutTime(float dt);
};
