#pragma once

#include "Buildables/QPFoundationSide.h"
#include "Decor/QPBuildableFactoryBuilding.h"
#include "QPBuildableWalkway.generated.h"

/** A narrow path above the ground. */
UCLASS()
class VARNHOLT_API AQPBuildableWalkway : public AQPBuildableFactoryBuilding
{
	GENERATED_BODY()
public:
	AQPBuildableWalkway(const FObjectInitializer& initializer = FObjectInitializer::Get());

	/** Width and depth of the walkway, whose base is a square. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mSize = 200.f;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mElevation = 0.f;
	/** Sides to which no other building snaps. */
	UPROPERTY(EditDefaultsOnly)
	FFoundationSideSelectionFlags mDisableSnapOn;
};

UCLASS()
class VARNHOLT_API AQPBuildableWalkwayLightweight : public AQPBuildableWalkway
{
	GENERATED_BODY()
public:
	AQPBuildableWalkwayLightweight(const FObjectInitializer& initializer = FObjectInitializer::Get())
		: Super(initializer.DoNotCreateDefaultSubobject(MeshComponentFName))
	{
	}
};
