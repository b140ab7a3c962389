#pragma once

#include "Decor/QPBuildableFactoryBuilding.h"
#include "QPBuildableFoundation.generated.h"

/** A piece of floor to build on. */
UCLASS()
class VARNHOLT_API AQPBuildableFoundation : public AQPBuildableFactoryBuilding
{
	GENERATED_BODY()
public:
	FSimpleBuildingInfo GetRainOcclusionShape() const override;
};
