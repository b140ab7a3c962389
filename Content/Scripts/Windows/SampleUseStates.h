#pragma once

#include "Common/QPUseState.h"
#include "SampleUseStates.generated.h"

/** Use state of a workbench that another player is using. */
UCLASS()
class SAMPLESCRIPTS_API USampleUseState_Taken : public UQPUseState
{
	GENERATED_BODY()
};
