#pragma once

#include "Framework/QPSubsystem.h"
#include "QPBuildableSubsystem.generated.h"

/** Knows every building of the world and runs their ticks. */
UCLASS()
class VARNHOLT_API AQPBuildableSubsystem : public AQPSubsystem
{
	GENERATED_BODY()
};
