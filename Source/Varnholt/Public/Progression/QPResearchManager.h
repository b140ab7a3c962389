#pragma once

#include "Framework/QPSubsystem.h"
#include "QPResearchManager.generated.h"

/** Runs the research that players start. */
UCLASS()
class VARNHOLT_API AQPResearchManager : public AQPSubsystem
{
	GENERATED_BODY()
};
