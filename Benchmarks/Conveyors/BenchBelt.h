#pragma once

#include "Conveyors/QPBuildableConveyorBase.h"
#include "BenchBelt.generated.h"

/** Ten items long. So slow that none arrives while anybody measures. */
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
