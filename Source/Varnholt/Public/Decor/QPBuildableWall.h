#pragma once

#include "Decor/QPBuildableFactoryBuilding.h"
#include "QPBuildableWall.generated.h"

UENUM(BlueprintType)
enum class EBuildableWallType : uint8
{
	BWT_Normal,
	BWT_Glass,
	BWT_DiagonalUp,
	BWT_DiagonalDown,
	BWT_Frame
};

/** A wall. The actor's location is at the foot of the wall, and its X axis points to the front. */
UCLASS()
class VARNHOLT_API AQPBuildableWall : public AQPBuildableFactoryBuilding
{
	GENERATED_BODY()
public:
	AQPBuildableWall(const FObjectInitializer& initializer = FObjectInitializer::Get());

	/** Returns direction and distance from the foot to the top of the wall, in local space. Zero without a height. */
	void CalculateLocalSnapOffset(FVector& out_direction, float& out_length) const;

	/** Size along the Y axis. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mWidth = 0.f;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mHeight = 0.f;
	/** Height difference between the two ends of the wall's foot. 0 if the foot is horizontal. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mElevation = 0.f;
	/** Distance by which the top leans forward. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mAngularDepth = 0.f;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	EBuildableWallType mWallType = EBuildableWallType::BWT_Normal;
	/** Variants of this wall with different slopes (see mElevation). */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TArray<TSubclassOf<AQPBuildableWall>> mAngledVariants;
};

UCLASS()
class VARNHOLT_API AQPBuildableWallLightweight : public AQPBuildableWall
{
	GENERATED_BODY()
public:
	AQPBuildableWallLightweight(const FObjectInitializer& initializer = FObjectInitializer::Get())
		: Super(initializer.DoNotCreateDefaultSubobject(MeshComponentFName))
	{
	}
};
