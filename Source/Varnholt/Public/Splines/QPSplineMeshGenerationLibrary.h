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

/** Functions that create meshes and collision shapes along splines */
UCLASS()
class VARNHOLT_API UQPSplineMeshGenerationLibrary : public UBlueprintFunctionLibrary
{
	GENERATED_BODY()
public:
	/**
	 * Finds the end of the next straight piece that approximates a spline. The piece begins at startLocation, and ends where the spline is
	 * about `tolerance` away from the straight line.
	 *
	 * Returns false if this is the last piece, which ends at the end of the spline.
	 */
	static bool GetNextDistanceExceedingTolerance(const USplineComponent* spline, const FVector& startLocation,
		float startDistance, float stepLength, float tolerance, float& out_distance, FVector& out_location, float& out_length,
		uint8 maxIterations = 5, float endMarginSteps = 0.5f, ESplineCoordinateSpace::Type space = ESplineCoordinateSpace::World);
	/** Returns how many pieces of about `pieceLength` the spline needs, at least `fewest`. 0 if `pieceLength` is not positive. */
	static int32 GetNumPieces(float splineLength, float pieceLength, int32 fewest = 1);

	// Collision. The new shapes belong to the owner of the spline.

	/** Creates and registers boxes that follow the spline. They are attached to the parent, or to the spline if it is null. */
	static void BuildSplineCollisionBoxes(TArray<UBoxComponent*>& out_boxes, USplineComponent* spline, const FVector& extent,
		float width, const FVector& offset, FName collisionProfile, USceneComponent* parent = nullptr);
	/** Creates boxes of equal size, at equal distances along the spline. */
	static void BuildSplineCollisionBoxesWithFixedSteps_DEPRECATED(
		USplineComponent* spline, const FVector& boxExtent, float spacing, const FVector& offset, FName collisionProfile);
	static void BuildSplineCollisionCapsules(
		USplineComponent* spline, float radius, float stepLength, const FVector& offset, FName collisionProfile);
	/** Creates invisible boxes along the spline for collision and lighting. `proxyMesh` has to be a cube with edges of 100 cm. */
	static UInstancedStaticMeshComponent* BuildSplineMeshCollisionWithDistanceFieldProxies(USplineComponent* spline,
		const FVector& collisionExtent, float stepLength, const FVector& offset, FName collisionProfile, UStaticMesh* proxyMesh,
		USceneComponent* attachParent = nullptr);

	// Meshes

	/**
	 * Updates the meshes after a change of the spline. Adds, removes and bends meshes until they cover the spline up to maxLength.
	 *
	 * @param setUp   called for each new mesh before it is registered
	 */
	static void BuildSplineMeshes(USplineComponent* spline, float maxLength, UStaticMesh* mesh, float meshLength,
		TArray<TObjectPtr<USplineMeshComponent>>& inout_meshes, TFunctionRef<void(USplineMeshComponent*)> setUp);
	/** Appends the new meshes. */
	static void BuildNaniteSplineMeshes(
		USplineComponent* spline, UStaticMesh* mesh, float meshLength, TArray<USplineMeshComponent*>& out_meshes);
	static void BuildSplineMeshesInstanced(
		const USplineComponent* spline, float meshLength, UInstancedSplineMeshComponent* splineInstances);
	/**
	 * Adds one instance for each straight part of the spline. Custom data 0 is the part's length, custom data 1 the length of its
	 * incomplete last mesh, both in cm.
	 */
	static void BuildSplineMeshesPerSegmentInstanced(
		const USplineComponent* spline, UStaticMesh* mesh, float meshLength, UInstancedSplineMeshComponent* splineInstances);
};
