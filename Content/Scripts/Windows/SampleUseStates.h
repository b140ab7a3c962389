#pragma once

#include "Player/QPUseState.h"
#include "SampleUseStates.generated.h"

/** Somebody else works there. */
UCLASS()
class SAMPLESCRIPTS_API USampleUseState_Taken : public UQPUseState
{
	GENERATED_BODY()
};
