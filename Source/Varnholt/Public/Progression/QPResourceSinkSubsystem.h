#pragma once

#include "Framework/QPSubsystem.h"
#include "QPResourceSinkSubsystem.generated.h"

/** Counts the points of all items that players gave away. */
UCLASS()
class VARNHOLT_API AQPResourceSinkSubsystem : public AQPSubsystem
{
	GENERATED_BODY()
};
