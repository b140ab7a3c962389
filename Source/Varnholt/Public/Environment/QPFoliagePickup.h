#pragma once

#include "GameFramework/Actor.h"
#include "QPFoliagePickup.generated.h"

/** Plants are no actors. Each player has one of these, which stands in for the plant that the player looks at. */
UCLASS()
class VARNHOLT_API AQPFoliagePickup : public AActor
{
	GENERATED_BODY()
};
