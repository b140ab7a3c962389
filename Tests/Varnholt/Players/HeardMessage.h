#pragma once

#include "Progression/QPAudioMessage.h"
#include "HeardMessage.generated.h"

/** Plays until it is canceled. */
UCLASS()
class UHeardMessage : public UQPAudioMessage
{
	GENERATED_BODY()
};
