#pragma once

#include "Framework/QPSubsystem.h"
#include "QPStorySubsystem.generated.h"

/** Plays the messages that tell the story, one after the other. */
UCLASS()
class VARNHOLT_API AQPStorySubsystem : public AQPSubsystem
{
	GENERATED_BODY()
};
