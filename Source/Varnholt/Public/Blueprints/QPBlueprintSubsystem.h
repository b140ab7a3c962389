#pragma once

#include "Framework/QPSubsystem.h"
#include "QPBlueprintSubsystem.generated.h"

/** Keeps the blueprints that players drew, and builds them. */
UCLASS()
class VARNHOLT_API AQPBlueprintSubsystem : public AQPSubsystem
{
	GENERATED_BODY()
};
