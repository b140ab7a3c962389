#pragma once

#include "Framework/QPSubsystem.h"
#include "QPItemRegrowSubsystem.generated.h"

/** Lets picked-up items grow back. */
UCLASS()
class VARNHOLT_API AQPItemRegrowSubsystem : public AQPSubsystem
{
	GENERATED_BODY()
};
