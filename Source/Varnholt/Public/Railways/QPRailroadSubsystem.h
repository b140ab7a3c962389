#pragma once

#include "Framework/QPSubsystem.h"
#include "QPRailroadSubsystem.generated.h"

/** Knows all tracks, trains and stations of the world. */
UCLASS()
class VARNHOLT_API AQPRailroadSubsystem : public AQPSubsystem
{
	GENERATED_BODY()
};
