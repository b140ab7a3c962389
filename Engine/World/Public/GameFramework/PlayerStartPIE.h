#pragma once

#include "GameFramework/PlayerStart.h"
#include "PlayerStartPIE.generated.h"

/** Start location for testing a level. Used before all other player starts. */
UCLASS(NotPlaceable)
class ENGINE_API APlayerStartPIE : public APlayerStart
{
	GENERATED_BODY()
};
