#pragma once

#include "GameFramework/Actor.h"
#include "QPBoomBoxPlayer.generated.h"

/** A music box, in a player's hands or where it was put down. */
UCLASS()
class VARNHOLT_API AQPBoomBoxPlayer : public AActor
{
	GENERATED_BODY()
};
