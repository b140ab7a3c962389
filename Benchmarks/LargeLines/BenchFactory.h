#pragma once

#include "Buildables/QPBuildable.h"
#include "Conveyors/QPBuildableConveyorBelt.h"
#include "HAL/PlatformTime.h"
#include "BenchFactory.generated.h"

/** Works for a microsecond in each step. */
UCLASS()
class ABenchMachine : public AQPBuildable
{
	GENERATED_BODY()
public:
	ABenchMachine()
	{
		mFactoryTickFunction.bCanEverTick = true;
		// Nobody is told of them: what counts here are the belts.
		bReplicates = false;
	}
	void Factory_Tick(float dt) override
	{
		for (const double end = FPlatformTime::Seconds() + 1e-6; FPlatformTime::Seconds() < end;)
		{
		}
	}
};

/** Ten items long, and slow enough to stay full of moving items. */
UCLASS()
class ABenchLineBelt : public AQPBuildableConveyorBelt
{
	GENERATED_BODY()
public:
	ABenchLineBelt() { mSpeed = 1.f; }
};
