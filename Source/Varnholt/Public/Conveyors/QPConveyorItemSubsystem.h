#pragma once

#include "Framework/QPSubsystem.h"
#include "QPConveyorItemSubsystem.generated.h"

/** Shows the items on belts. */
UCLASS()
class VARNHOLT_API AQPConveyorItemSubsystem : public AQPSubsystem
{
	GENERATED_BODY()
};
