#pragma once

#include "Framework/QPSubsystem.h"
#include "QPPipeSubsystem.generated.h"

/** Joins pipes into networks and lets their fluids flow. */
UCLASS()
class VARNHOLT_API AQPPipeSubsystem : public AQPSubsystem
{
	GENERATED_BODY()
};
