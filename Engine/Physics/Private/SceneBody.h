#pragma once

#include "Math/Transform.h"
#include "Templates/SharedPointer.h"

class FCollisionGeometry;
struct FBodyInstance;

/**
 * A body in the scene. Has to be small, because there may be a million bodies. Data that all bodies of a component share is in Instance.
 */
struct FSceneBody
{
	FTransform Transform;
	/** Collision shapes of the body. Null if this slot of the scene is free. */
	TSharedPtr<const FCollisionGeometry> Geometry;
	const FBodyInstance* Instance = nullptr;
	/** Serial number. Query results are sorted by it, so that the oldest body comes first. */
	uint64 Number = 0;
	int32 Item = INDEX_NONE;
	int32 NextFree = INDEX_NONE;
	/** True if another body sleeps on this one. The other body wakes up when this one is moved or removed. */
	bool IsSupport = false;
};

/** Allows arrays to copy their elements byte by byte when they grow. Important for arrays with a million bodies. */
template <>
struct TIsTriviallyRelocatable<FSceneBody> : std::true_type
{
};
