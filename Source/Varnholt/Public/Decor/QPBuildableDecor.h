#pragma once

#include "Buildables/QPBuildable.h"
#include "QPBuildableDecor.generated.h"

/** A shape that only looks good. Which one, its descriptor says. */
UCLASS()
class VARNHOLT_API AQPBuildableDecor : public AQPBuildable
{
	GENERATED_BODY()
};
