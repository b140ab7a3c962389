#pragma once

#include "Framework/QPSubsystem.h"
#include "QPTimeOfDaySubsystem.generated.h"

/** Turns the day, the same on every machine. */
UCLASS()
class VARNHOLT_API AQPTimeOfDaySubsystem : public AQPSubsystem
{
	GENERATED_BODY()
};
