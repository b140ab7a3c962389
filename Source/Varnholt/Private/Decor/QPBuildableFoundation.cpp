#include "Decor/QPBuildableFoundation.h"

#include "Holograms/Structures/QPFoundationHologram.h"

AQPBuildableFoundation::AQPBuildableFoundation(const FObjectInitializer& initializer) : Super(initializer)
{
	mHologramClass = AQPFoundationHologram::StaticClass();
	mManagedByLightweightBuildableSubsystem = true;
	mAffectsOcclusion = true;
	mIsConsideredForBaseWeightValue = 0.1f;
	mSwatchGroup = UQPSwatchGroup_TarnexFoundation::StaticClass();
	mColorSlot = 16;
}

FSimpleBuildingInfo AQPBuildableFoundation::GetRainOcclusionShape() const
{
	const FTransform& place = GetActorTransform();
	return {
		{DescribeOccluder(GetCachedBounds(), place.GetRotation(), place.GetScale3D())}, EQPRainOcclusionShape::ROCS_Box_Special};
}
