#pragma once

#include "Framework/QPSubsystem.h"
#include "QPSchematicManager.generated.h"

/** Knows which schematics there are, which are bought, and what they unlock. */
UCLASS()
class VARNHOLT_API AQPSchematicManager : public AQPSubsystem
{
	GENERATED_BODY()
};
