#pragma once

#include "Framework/QPSubsystem.h"
#include "QPMapManager.generated.h"

/** Keeps what the map shows. */
UCLASS()
class VARNHOLT_API AQPMapManager : public AQPSubsystem
{
	GENERATED_BODY()
};
