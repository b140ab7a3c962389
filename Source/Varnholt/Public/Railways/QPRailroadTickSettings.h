#pragma once

#include "FactoryTick/QPFactoryTickSettings.h"
#include "QPRailroadTickSettings.generated.h"

/** Settings for dividing a frame into steps of train movement. */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPRailroadTickSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	/** The longest step, in seconds. */
	UPROPERTY(EditAnywhere, Config)
	float mMaxDeltaTime = 0.05f;
	/** Maximum number of steps in a frame. Further time is dropped, so trains are slower on a slow computer. */
	UPROPERTY(EditAnywhere, Config)
	int32 mMaxSubsteps = 3;

	static FFactorySteps CutTime(float dt);
};
