#pragma once

#include "Framework/QPSubsystem.h"
#include "QPCircuitSubsystem.generated.h"

/** Joins what hangs on one power line into a circuit, and shares out its power. */
UCLASS(Abstract)
class VARNHOLT_API AQPCircuitSubsystem : public AQPSubsystem
{
	GENERATED_BODY()
};
