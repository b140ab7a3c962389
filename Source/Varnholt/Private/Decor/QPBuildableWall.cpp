#include "Decor/QPBuildableWall.h"

void AQPBuildableWall::CalculateLocalSnapOffset(FVector& out_direction, float& out_length) const
{
	const FVector offset(mAngularDepth, 0, mHeight);
	out_length = float(offset.Size());
	out_direction = offset.GetSafeNormal();
}
