#pragma once

#include "GameFramework/Actor.h"
#include "QPEquipment.generated.h"

/** Anything that players wear or hold. */
UCLASS()
class VARNHOLT_API AQPEquipment : public AActor
{
	GENERATED_BODY()
};
