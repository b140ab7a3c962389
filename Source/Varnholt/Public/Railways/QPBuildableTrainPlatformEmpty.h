#pragma once

#include "Railways/QPBuildableTrainPlatform.h"
#include "QPBuildableTrainPlatformEmpty.generated.h"

/** A platform without function, beside a locomotive or a wagon that is not served. */
UCLASS()
class VARNHOLT_API AQPBuildableTrainPlatformEmpty : public AQPBuildableTrainPlatform
{
	GENERATED_BODY()
};
