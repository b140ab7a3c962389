#pragma once

#include "Buildables/QPFoundationSide.h"
#include "Decor/QPBuildableFactoryBuilding.h"
#include "QPBuildableFoundation.generated.h"

/** A floor element: a box with the actor's location at its center. */
UCLASS()
class VARNHOLT_API AQPBuildableFoundation : public AQPBuildableFactoryBuilding
{
	GENERATED_BODY()
public:
	AQPBuildableFoundation(const FObjectInitializer& initializer = FObjectInitializer::Get());
	FSimpleBuildingInfo GetRainOcclusionShape() const override;

	/** Size along the Y axis. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mWidth = 800.f;
	/** Size along the X axis. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mDepth = 800.f;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mHeight = 0.f;
	/** Height that a sloped foundation gains over its depth. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mElevation = 0.f;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	bool mIsFrame = false;
	/** Sides to which no other foundation snaps. */
	UPROPERTY(EditDefaultsOnly)
	FFoundationSideSelectionFlags mDisableSnapOn;
	/** Sides to which no attachments snap, for example signs and floodlights. */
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
