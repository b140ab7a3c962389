#pragma once

#include "Containers/Array.h"
#include "Math/IntPoint.h"
#include "Math/Plane.h"
#include "Math/Vector.h"

struct FMinimalViewInfo;

/** Part of space that is enclosed by planes, such as the visible area of a camera. The normals of the planes point outwards. */
class ENGINE_API FConvexVolume
{
public:
	FConvexVolume() = default;
	explicit FConvexVolume(TArray<FPlane> planes) : Planes(MoveTemp(planes)) {}

	bool IntersectSphere(const FVector& origin, double radius) const;

	TArray<FPlane> Planes;
};

/** Location of a player's camera, and the part of the world that it can see. */
class ENGINE_API FSceneView
{
public:
	FSceneView() = default;
	/**
	 * @param size   size of the screen, in pixels
	 * @param maintainsVerticalFOV   true if the field of view in `view` is the vertical angle
	 */
	FSceneView(const FMinimalViewInfo& view, const FIntPoint& size, bool maintainsVerticalFOV);

	FVector ViewLocation;
	FConvexVolume ViewFrustum;
};
