#include "Decor/QPBuildableWall.h"

#include "Holograms/Structures/QPWallHologram.h"

AQPBuildableWall::AQPBuildableWall(const FObjectInitializer& initializer) : Super(initializer)
{
	mAffectsOcclusion = true;
	mHologramClass = AQPWallHologram::StaticClass();
	mManagedByLightweightBuildableSubsystem = true;
}

void AQPBuildableWall::CalculateLocalSnapOffset(FVector& out_direction, float& out_length) const
{
	const FVector offset(mAngularDepth, 0, mHeight);
	out_length = float(offset.Size());
	out_direction = offset.GetSafeNormal();
}
