#pragma once

#include "GameFramework/PlayerStart.h"
#include "PlayerStartPIE.generated.h"

/** Where whoever tries a level out wants to begin: goes before every other start. */
UCLASS(NotPlaceable)
class ENGINE_API APlayerStartPIE : public APlayerStart
{
	GENERATED_BODY()
};
