#pragma once

#include "Framework/QPSubsystem.h"
#include "QPDroneSubsystem.generated.h"

/** Moves all drones and pairs their ports. */
UCLASS()
class VARNHOLT_API AQPDroneSubsystem : public AQPSubsystem
{
	GENERATED_BODY()
};
