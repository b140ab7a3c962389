#pragma once

#include "Conveyors/QPBuildableConveyorBase.h"
#include "BenchBelt.generated.h"

/** Belt with room for ten items. Slow enough that no item reaches the end during a measurement. */
UCLASS()
class ABenchBelt : public AQPBuildableConveyorBase
{
	GENERATED_BODY()
public:
	ABenchBelt()
	{
		mSpeed = 0.5f;
		SetLength(1200);
	}
};
