#pragma once

#include "Framework/QPSubsystem.h"
#include "QPLightweightBuildableSubsystem.generated.h"

/** Keeps simple buildings as records, without an actor each. */
UCLASS()
class VARNHOLT_API AQPLightweightBuildableSubsystem : public AQPSubsystem
{
	GENERATED_BODY()
};
