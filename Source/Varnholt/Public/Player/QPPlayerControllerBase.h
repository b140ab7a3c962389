#pragma once

#include "GameFramework/PlayerController.h"
#include "QPPlayerControllerBase.generated.h"

/** What all player controllers of the game have in common, in menus too. */
UCLASS()
class VARNHOLT_API AQPPlayerControllerBase : public APlayerController
{
	GENERATED_BODY()
};
