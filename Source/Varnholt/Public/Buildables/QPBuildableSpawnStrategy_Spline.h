#pragma once

#include "Buildables/QPBuildableSpawnStrategy.h"
#include "CoreMinimal.h"
#include "QPBuildableSpawnStrategy_Spline.generated.h"

struct FSplinePointData;

UENUM(BlueprintType)
enum class EQPSplineBuildableRouteStrategy : uint8
{
	/** As players lay that kind. */
	Auto,
	StraightBend2D,
	StraightBend3D,
	TangentBasedSpline3D
};

/** For belts, pipes and tracks: lays them between two places, as the building sees them. X points out of what is there. */
UCLASS()
class VARNHOLT_API UQPBuildableSpawnStrategy_Spline : public UQPBuildableSpawnStrategy
{
	GENERATED_BODY()
public:
	bool IsCompatibleWith(AQPBuildable* buildable) const override;
	void PreSpawnBuildable(AQPBuildable* buildable) override;

	static EQPSplineBuildableRouteStrategy GetDefaultRouteStrategyForBuildable(TSubclassOf<AQPBuildable> buildableClass);
	/** Replaces what the array held. False when the end cannot be reached that way. */
	static bool RouteSpline(TArray<FSplinePointData>& out_points, const FVector& startPosition, const FVector& startDirection,
		const FVector& endPosition, const FVector& endDirection, EQPSplineBuildableRouteStrategy strategy, float bendRadius);

	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	EQPSplineBuildableRouteStrategy mSplineRouteStrategy = EQPSplineBuildableRouteStrategy::Auto;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	float mSplineBendRadius = 300.f;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	FTransform mLocalStartTransform;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	FTransform mLocalEndTransform;
};
