#pragma once

#include "Progression/QPAudioMessage.h"
#include "HeardMessage.generated.h"

/** Plays until somebody cancels it. */
UCLASS()
class UHeardMessage : public UQPAudioMessage
{
	GENERATED_BODY()
};
