#pragma once

#include "Components/SplineComponent.h"
#include "Kismet/BlueprintFunctionLibrary.h"
#include "QPSplineMeshGenerationLibrary.generated.h"

class UBoxComponent;

/** Makes straight pieces out of curves: what is seen of them, and what one runs into. */
UCLASS()
class VARNHOLT_API UQPSplineMeshGenerationLibrary : public UBlueprintFunctionLibrary
{
	GENERATED_BODY()
public:
	/**
	 * Where the curve has left the straight line from a place on it by more than the tolerance.
	 *
	 * False when it ends before that; the rest is then one piece. No piece ends closer to the curve's end than the margin.
	 */
	static bool GetNextDistanceExceedingTolerance(const USplineComponent* spline, const FVector& startLocation,
		float startDistance, float stepLength, float tolerance, float& out_distance, FVector& out_location, float& out_length,
		uint8 maxIterations = 5, float endMarginSteps = 0.5f, ESplineCoordinateSpace::Type space = ESplineCoordinateSpace::World);

	/** Appends registered boxes that follow the curve. They hang on the parent or, without one, on the curve. */
	static void BuildSplineCollisionBoxes(TArray<UBoxComponent*>& out_boxes, USplineComponent* spline, const FVector& extent,
		float width, const FVector& offset, FName collisionProfile, USceneComponent* parent = nullptr);
};
