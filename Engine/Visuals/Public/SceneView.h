#pragma once

#include "Containers/Array.h"
#include "Math/IntPoint.h"
#include "Math/Plane.h"
#include "Math/Vector.h"

struct FMinimalViewInfo;

/** A space between planes whose normals point outward. */
class ENGINE_API FConvexVolume
{
public:
	FConvexVolume() = default;
	explicit FConvexVolume(TArray<FPlane> planes) : Planes(MoveTemp(planes)) {}

	bool IntersectSphere(const FVector& origin, double radius) const;

	TArray<FPlane> Planes;
};

/** What one player sees on one screen. */
class ENGINE_API FSceneView
{
public:
	FSceneView() = default;
	/**
	 * @param size                  of the screen
	 * @param maintainsVerticalFOV  whether the field of view is that from top to bottom, else from side to side
	 */
	FSceneView(const FMinimalViewInfo& view, const FIntPoint& size, bool maintainsVerticalFOV);

	FVector ViewLocation;
	FConvexVolume ViewFrustum;
};
