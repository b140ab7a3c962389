#include "Decor/QPBuildableRamp.h"

float AQPBuildableRamp::CalculateRampAngle() const
{
	return FMath::RadiansToDegrees(FMath::Asin(FMath::Clamp(mElevation / mDepth, -1.f, 1.f)));
}
