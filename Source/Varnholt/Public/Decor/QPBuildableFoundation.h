#pragma once

#include "Buildables/QPFoundationSide.h"
#include "Decor/QPBuildableFactoryBuilding.h"
#include "QPBuildableFoundation.generated.h"

/** A piece of floor to build on: a box with its middle at the building's place. */
UCLASS()
class VARNHOLT_API AQPBuildableFoundation : public AQPBuildableFactoryBuilding
{
	GENERATED_BODY()
public:
	AQPBuildableFoundation(const FObjectInitializer& initializer = FObjectInitializer::Get());
	FSimpleBuildingInfo GetRainOcclusionShape() const override;

	/** Along its own Y. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mWidth = 800.f;
	/** Along its own X. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mDepth = 800.f;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mHeight = 0.f;
	/** How far a slope rises over its depth. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mElevation = 0.f;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	bool mIsFrame = false;
	/** Where no other foundation lines up with it. */
	UPROPERTY(EditDefaultsOnly)
	FFoundationSideSelectionFlags mDisableSnapOn;
	/** Where nothing that hangs on foundations does. */
	UPROPERTY(EditDefaultsOnly)
	FFoundationSideSelectionFlags mDisableAttachmentSnapOn;
};

UCLASS()
class VARNHOLT_API AQPBuildableFoundationLightweight : public AQPBuildableFoundation
{
	GENERATED_BODY()
public:
	AQPBuildableFoundationLightweight(const FObjectInitializer& initializer = FObjectInitializer::Get())
		: Super(initializer.DoNotCreateDefaultSubobject(MeshComponentFName))
	{
	}
};
