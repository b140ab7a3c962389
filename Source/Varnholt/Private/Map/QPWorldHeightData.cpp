#include "Map/QPWorldHeightData.h"

float UQPWorldHeightData::GetZValueFromNormalizedPosition(FVector2D normalizedPosition) const
{
	const auto find = [this](double part)
	{ return FMath::Min(int32(FMath::Clamp(part, 0., 1.) * mHeightDataResolution), mHeightDataResolution - 1); };
	const int32 index = find(normalizedPosition.Y) * mHeightDataResolution + find(normalizedPosition.X);
	return mHeightData.IsValidIndex(index) ? mHeightData[index] : 0.f;
}
