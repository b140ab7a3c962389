#pragma once

#include "Decor/QPBuildableFactoryBuilding.h"
#include "QPBuildableCornerWall.generated.h"

UCLASS()
class VARNHOLT_API AQPBuildableCornerWall : public AQPBuildableFactoryBuilding
{
	GENERATED_BODY()
public:
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mSize = 0.f;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mHeight = 0.f;
	/** True for inner corners, false for outer corners. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	bool mIsInverted = false;
};

UCLASS()
class VARNHOLT_API AQPBuildableCornerWallLightweight : public AQPBuildableCornerWall
{
	GENERATED_BODY()
public:
	AQPBuildableCornerWallLightweight(const FObjectInitializer& initializer = FObjectInitializer::Get())
		: Super(initializer.DoNotCreateDefaultSubobject(MeshComponentFName))
	{
		mManagedByLightweightBuildableSubsystem = true;
	}
};
