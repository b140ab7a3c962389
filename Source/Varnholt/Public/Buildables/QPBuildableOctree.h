#pragma once

#include "Math/GenericOctree.h"

class AQPBuildable;

struct FQPBuildableOctreeSemantics
{
	static constexpr int32 MaxElementsPerLeaf = 16;
	static constexpr int32 MinInclusiveElementsPerNode = 7;
	static constexpr int32 MaxNodeDepth = 20;
	using ElementAllocator = FDefaultAllocator;

	/** Returns the cached bounds of the building, or a point at the origin if the building is no longer valid. */
	static FBoxCenterAndExtent GetBoundingBox(const AQPBuildable* buildable);
	static void SetElementId(AQPBuildable* buildable, FOctreeElementId2 id);
};

/** Finds buildings by their bounds. */
using FQPBuildableOctree = TOctree2<AQPBuildable*, FQPBuildableOctreeSemantics>;
