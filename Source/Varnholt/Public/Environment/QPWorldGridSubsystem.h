#pragma once

#include "Framework/QPSubsystem.h"
#include "QPWorldGridSubsystem.generated.h"

/** Divides the world into named squares. */
UCLASS()
class VARNHOLT_API AQPWorldGridSubsystem : public AQPSubsystem
{
	GENERATED_BODY()
};
