#pragma once

#include "Containers/Array.h"
#include "Math/IntPoint.h"
#include "Math/Plane.h"
#include "Math/Vector.h"

struct FMinimalViewInfo;

/** A space that is limited by planes. The normals point outward. */
class ENGINE_API FConvexVolume
{
public:
	FConvexVolume() = default;
	explicit FConvexVolume(TArray<FPlane> planes) : Planes(MoveTemp(planes)) {}

	bool IntersectSphere(const FVector& origin, double radius) const;

	TArray<FPlane> Planes;
};

/** The view of a player. */
class ENGINE_API FSceneView
{
public:
	FSceneView() = default;
	/**
	 * @param size                  size of the screen in pixels
	 * @param maintainsVerticalFOV  true if the field of view is vertical, false if it is horizontal
	 */
	FSceneView(const FMinimalViewInfo& view, const FIntPoint& size, bool maintainsVerticalFOV);

	FVector ViewLocation;
	FConvexVolume ViewFrustum;
};
