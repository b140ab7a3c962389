#pragma once

#include "GameFramework/Actor.h"
#include "QPProjectAssembly.generated.h"

/** What all players build towards. One in a world. */
UCLASS()
class VARNHOLT_API AQPProjectAssembly : public AActor
{
	GENERATED_BODY()
};
