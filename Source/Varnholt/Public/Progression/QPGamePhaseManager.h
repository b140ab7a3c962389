#pragma once

#include "Framework/QPSubsystem.h"
#include "QPGamePhaseManager.generated.h"

/** Leads the game from phase to phase as their costs are paid. */
UCLASS(Abstract)
class VARNHOLT_API AQPGamePhaseManager : public AQPSubsystem
{
	GENERATED_BODY()
};
