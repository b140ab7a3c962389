#pragma once

#include "Buildables/QPBuildableSpawnStrategy.h"
#include "CoreMinimal.h"
#include "QPBuildableSpawnStrategy_Spline.generated.h"

struct FSplinePointData;

UENUM(BlueprintType)
enum class EQPSplineBuildableRouteStrategy : uint8
{
	/** Default strategy for the class of the building */
	Auto,
	StraightBend2D,
	StraightBend3D,
	TangentBasedSpline3D
};

/** Options for spawning belts, pipes and tracks. The X axes of both end transforms point into the spline. */
UCLASS()
class VARNHOLT_API UQPBuildableSpawnStrategy_Spline : public UQPBuildableSpawnStrategy
{
	GENERATED_BODY()
public:
	bool IsCompatibleWith(AQPBuildable* buildable) const override;
	void PreSpawnBuildable(AQPBuildable* buildable) override;

	static EQPSplineBuildableRouteStrategy GetDefaultRouteStrategyForBuildable(TSubclassOf<AQPBuildable> buildableClass);
	/** Fills out_points with the points of the route. Returns false if the strategy finds no route to the end. */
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
