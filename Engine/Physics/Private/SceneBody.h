#pragma once

#include "Math/Transform.h"
#include "Templates/SharedPointer.h"

class FCollisionGeometry;
struct FBodyInstance;

/** A body in the scene. Kept small, because there are many: the common data of a component's bodies is in Instance. */
struct FSceneBody
{
	FTransform Transform;
	/** Null if the slot is free. */
	TSharedPtr<const FCollisionGeometry> Geometry;
	const FBodyInstance* Instance = nullptr;
	/** Serial number. Determines the order of results, so that the oldest body comes first. */
	uint64 Number = 0;
	int32 Item = INDEX_NONE;
	int32 NextFree = INDEX_NONE;
	/** True if another body sleeps on this one. That body wakes when this one is moved or removed. */
	bool IsSupport = false;
};

/** Lets the array copy its elements as bytes when it grows, which matters for a million bodies. */
template <>
struct TIsTriviallyRelocatable<FSceneBody> : std::true_type
{
};
