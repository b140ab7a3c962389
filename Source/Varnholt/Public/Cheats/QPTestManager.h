#pragma once

#include "Framework/QPSubsystem.h"
#include "QPTestManager.generated.h"

/** Runs the tests that play the game. */
UCLASS()
class VARNHOLT_API AQPTestManager : public AQPSubsystem
{
	GENERATED_BODY()
public:
	/** Such tests are not written yet. */
	static bool ShouldSpawnForWorld(const UWorld* world) { return false; }
};
