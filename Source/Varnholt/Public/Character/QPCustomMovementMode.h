#pragma once

#include "UObject/ObjectMacros.h"
#include "QPCustomMovementMode.generated.h"

/** How players move beside walking, falling, swimming and flying. The numbers travel. */
UENUM(BlueprintType)
enum class ECustomMovementMode : uint8
{
	CMM_None,
	CMM_Ladder,
	CMM_PipeHyper,
	CMM_Zipline,
	CMM_Hover,
	CMM_HoverSlowFall,
	CMM_Parachute,
	CMM_Cinematic
};
