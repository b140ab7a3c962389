#pragma once

#include "Buildables/QPBuildable.h"
#include "Conveyors/QPBuildableConveyorBelt.h"
#include "HAL/PlatformTime.h"
#include "BenchFactory.generated.h"

/** Works for one microsecond in each step. */
UCLASS()
class ABenchMachine : public AQPBuildable
{
	GENERATED_BODY()
public:
	ABenchMachine()
	{
		mFactoryTickFunction.bCanEverTick = true;
		// Not replicated, because this benchmark is about the belts.
		bReplicates = false;
	}
	void Factory_Tick(float dt) override
	{
		for (const double end = FPlatformTime::Seconds() + 1e-6; FPlatformTime::Seconds() < end;)
		{
		}
	}
};

/** Belt with room for ten items. Slow enough that it stays full of moving items during the measurement. */
UCLASS()
class ABenchLineBelt : public AQPBuildableConveyorBelt
{
	GENERATED_BODY()
public:
	ABenchLineBelt() { mSpeed = 1.f; }
};
