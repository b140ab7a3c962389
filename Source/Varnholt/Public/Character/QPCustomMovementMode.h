#pragma once

#include "UObject/ObjectMacros.h"
#include "QPCustomMovementMode.generated.h"

/** Movement modes of players in addition to EMovementMode. The values are replicated. */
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
