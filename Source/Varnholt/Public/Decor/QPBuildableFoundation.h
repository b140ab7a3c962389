#pragma once

#include "Buildables/QPFoundationSide.h"
#include "Decor/QPBuildableFactoryBuilding.h"
#include "QPBuildableFoundation.generated.h"

/** A piece of floor to build on. */
UCLASS()
class VARNHOLT_API AQPBuildableFoundation : public AQPBuildableFactoryBuilding
{
	GENERATED_BODY()
public:
	AQPBuildableFoundation();
	FSimpleBuildingInfo GetRainOcclusionShape() const override;

	/** Where no other foundation lines up with it. */
	UPROPERTY(EditDefaultsOnly)
	FFoundationSideSelectionFlags mDisableSnapOn;
	/** Where nothing that hangs on foundations does. */
	UPROPERTY(EditDefaultsOnly)
	FFoundationSideSelectionFlags mDisableAttachmentSnapOn;
};
