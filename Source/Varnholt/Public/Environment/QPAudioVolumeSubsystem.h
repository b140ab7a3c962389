#pragma once

#include "Framework/QPSubsystem.h"
#include "QPAudioVolumeSubsystem.generated.h"

/** Decides which ambient sounds a player hears. */
UCLASS()
class VARNHOLT_API AQPAudioVolumeSubsystem : public AQPSubsystem
{
	GENERATED_BODY()
};
