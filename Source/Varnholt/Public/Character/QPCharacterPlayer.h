#pragma once

#include "GameFramework/Character.h"
#include "QPCharacterPlayer.generated.h"

/** The body of a player. */
UCLASS()
class VARNHOLT_API AQPCharacterPlayer : public ACharacter
{
	GENERATED_BODY()
};
