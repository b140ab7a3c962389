#pragma once

#include "Framework/QPSubsystem.h"
#include "QPTestManager.generated.h"

/** Runs the tests that play the game. */
UCLASS()
class VARNHOLT_API AQPTestManager : public AQPSubsystem
{
	GENERATED_BODY()
};
