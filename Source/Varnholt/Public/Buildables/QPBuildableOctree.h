#pragma once

#include "Math/GenericOctree.h"

class AQPBuildable;

struct FQPBuildableOctreeSemantics
{
	static constexpr int32 MaxElementsPerLeaf = 16;
	static constexpr int32 MinInclusiveElementsPerNode = 7;
	static constexpr int32 MaxNodeDepth = 20;
	using ElementAllocator = FDefaultAllocator;

	/** The building's box of this moment; a point at the origin once it is gone. */
	static FBoxCenterAndExtent GetBoundingBox(const AQPBuildable* buildable);
	static void SetElementId(AQPBuildable* buildable, FOctreeElementId2 id);
};

/** Finds buildings by their boxes. */
using FQPBuildableOctree = TOctree2<AQPBuildable*, FQPBuildableOctreeSemantics>;
