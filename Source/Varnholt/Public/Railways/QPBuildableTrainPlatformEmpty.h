#pragma once

#include "Railways/QPBuildableTrainPlatform.h"
#include "QPBuildableTrainPlatformEmpty.generated.h"

/** Only makes a row of platforms longer: nothing is moved here. */
UCLASS()
class VARNHOLT_API AQPBuildableTrainPlatformEmpty : public AQPBuildableTrainPlatform
{
	GENERATED_BODY()
};
