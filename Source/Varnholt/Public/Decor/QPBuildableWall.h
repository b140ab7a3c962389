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

/** Stands on its origin and faces along its own X. */
UCLASS()
class VARNHOLT_API AQPBuildableWall : public AQPBuildableFactoryBuilding
{
	GENERATED_BODY()
public:
	AQPBuildableWall(const FObjectInitializer& initializer = FObjectInitializer::Get());

	/** From its foot to its top, as the wall sees it. Zero for a wall without a height. */
	void CalculateLocalSnapOffset(FVector& out_direction, float& out_length) const;

	/** Along its own Y. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mWidth = 0.f;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mHeight = 0.f;
	/** How far its foot rises over its width. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mElevation = 0.f;
	/** How far its top leans forward. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mAngularDepth = 0.f;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	EBuildableWallType mWallType = EBuildableWallType::BWT_Normal;
	/** Those that follow a slope. */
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
