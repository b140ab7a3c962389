#pragma once

#include "Math/Transform.h"
#include "Templates/SharedPointer.h"

class FCollisionGeometry;
struct FBodyInstance;

/** Many stand in memory side by side: what the bodies of a component share is in their instance. */
struct FSceneBody
{
	FTransform Transform;
	/** Null while the place is free. */
	TSharedPtr<const FCollisionGeometry> Geometry;
	const FBodyInstance* Instance = nullptr;
	/** Rises with each body made: the order of results. */
	uint64 Number = 0;
	int32 Item = INDEX_NONE;
	int32 NextFree = INDEX_NONE;
	/** Something sleeps on it, and wakes when it moves or goes. */
	bool IsSupport = false;
};

/** So that a list of a million grows without being copied. */
template <>
struct TIsTriviallyRelocatable<FSceneBody> : std::true_type
{
};
