#pragma once

#include "Buildables/QPBuildable.h"
#include "QPBuildableBlueprintDesigner.generated.h"

/** A room in which players draw a blueprint by building it. */
UCLASS()
class VARNHOLT_API AQPBuildableBlueprintDesigner : public AQPBuildable
{
	GENERATED_BODY()
};
