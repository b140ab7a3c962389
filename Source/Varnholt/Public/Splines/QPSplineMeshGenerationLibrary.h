#pragma once

#include "Components/SplineComponent.h"
#include "Kismet/BlueprintFunctionLibrary.h"
#include "Templates/Function.h"
#include "QPSplineMeshGenerationLibrary.generated.h"

class UBoxComponent;
class UInstancedSplineMeshComponent;
class UInstancedStaticMeshComponent;
class USplineMeshComponent;
class UStaticMesh;

/** Makes pieces out of curves: what is seen of them, and what one runs into. */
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
	/** How many pieces of about that length there are, but at least so many. None, with a warning, for a length that is not above 0. */
	static int32 GetNumPieces(float splineLength, float pieceLength, int32 fewest = 1);

	// What one runs into. It hangs on the curve, whose owner keeps it.

	/** Appends registered boxes that follow the curve. They hang on the parent or, without one, on the curve. */
	static void BuildSplineCollisionBoxes(TArray<UBoxComponent*>& out_boxes, USplineComponent* spline, const FVector& extent,
		float width, const FVector& offset, FName collisionProfile, USceneComponent* parent = nullptr);
	/** Even steps, whatever the curve does between them. */
	static void BuildSplineCollisionBoxesWithFixedSteps_DEPRECATED(
		USplineComponent* spline, const FVector& boxExtent, float spacing, const FVector& offset, FName collisionProfile);
	static void BuildSplineCollisionCapsules(
		USplineComponent* spline, float radius, float stepLength, const FVector& offset, FName collisionProfile);
	/** Unseen instances of a mesh that is 100 wide, which shade light like what they stand for. */
	static UInstancedStaticMeshComponent* BuildSplineMeshCollisionWithDistanceFieldProxies(USplineComponent* spline,
		const FVector& collisionExtent, float stepLength, const FVector& offset, FName collisionProfile, UStaticMesh* proxyMesh,
		USceneComponent* attachParent = nullptr);

	// What is seen.

	/**
	 * Brings the pieces up to date with the curve: as many as it needs now, each bent along its share. Goes as far as the longest length.
	 *
	 * @param setUp   gives a new piece what the caller wants of it, before it is registered
	 */
	static void BuildSplineMeshes(USplineComponent* spline, float maxLength, UStaticMesh* mesh, float meshLength,
		TArray<TObjectPtr<USplineMeshComponent>>& inout_meshes, TFunctionRef<void(USplineMeshComponent*)> setUp);
	/** Appends the pieces. */
	static void BuildNaniteSplineMeshes(
		USplineComponent* spline, UStaticMesh* mesh, float meshLength, TArray<USplineMeshComponent*>& out_meshes);
	static void BuildSplineMeshesInstanced(
		const USplineComponent* spline, float meshLength, UInstancedSplineMeshComponent* splineInstances);
	/** One long instance for each straight run. Its two floats say how long it is and where in the mesh's pattern it ends. */
	static void BuildSplineMeshesPerSegmentInstanced(
		const USplineComponent* spline, UStaticMesh* mesh, float meshLength, UInstancedSplineMeshComponent* splineInstances);
};
