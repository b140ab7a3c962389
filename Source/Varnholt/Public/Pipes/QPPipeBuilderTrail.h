#pragma once

#include "GameFramework/Actor.h"
#include "QPPipeBuilderTrail.generated.h"

/** What a pipe builder leaves behind while it draws a pipe. */
UCLASS()
class VARNHOLT_API AQPPipeBuilderTrail : public AActor
{
	GENERATED_BODY()
};
