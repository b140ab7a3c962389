#pragma once

#include "Framework/QPSubsystem.h"
#include "QPTutorialIntroManager.generated.h"

/** Leads new players through their first steps. */
UCLASS()
class VARNHOLT_API AQPTutorialIntroManager : public AQPSubsystem
{
	GENERATED_BODY()
};
