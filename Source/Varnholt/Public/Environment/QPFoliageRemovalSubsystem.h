#pragma once

#include "Framework/QPSubsystem.h"
#include "QPFoliageRemovalSubsystem.generated.h"

/** Remembers which plants were cut, and takes them away on every machine. */
UCLASS()
class VARNHOLT_API AQPFoliageRemovalSubsystem : public AQPSubsystem
{
	GENERATED_BODY()
};
