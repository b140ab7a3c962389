#pragma once

#include "Railways/QPBuildableTrainPlatform.h"
#include "QPBuildableTrainPlatformEmpty.generated.h"

/** Stands beside a locomotive or a wagon that nobody serves. */
UCLASS()
class VARNHOLT_API AQPBuildableTrainPlatformEmpty : public AQPBuildableTrainPlatform
{
	GENERATED_BODY()
};
