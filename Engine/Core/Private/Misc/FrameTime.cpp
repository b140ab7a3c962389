#include "Misc/FrameTime.h"

#include "Math/MathUtility.h"

FFrameTime FFrameTime::FromDecimal(double frames)
{
	const double whole = FMath::FloorToDouble(frames);
	// Limits the fraction to the largest float below 1. Otherwise rounding could turn it into 1, which would be the next frame.
	return {FMath::TruncToInt(whole), FMath::Min(float(frames - whole), 0.999999940f)};
}

FFrameTime FFrameTime::operator+(FFrameTime other) const
{
	const float subFrame = SubFrame + other.SubFrame;
	const float whole = FMath::FloorToFloat(subFrame);
	return {FrameNumber.Value + other.FrameNumber.Value + int32(whole), subFrame - whole};
}

FFrameTime FFrameTime::operator-(FFrameTime other) const
{
	const float subFrame = SubFrame - other.SubFrame;
	const float whole = FMath::FloorToFloat(subFrame);
	return {FrameNumber.Value - other.FrameNumber.Value + int32(whole), subFrame - whole};
}

double FFrameRate::AsSeconds(FFrameTime time) const
{
	return time.AsDecimal() * AsInterval();
}

FFrameTime FFrameRate::AsFrameTime(double seconds) const
{
	return FFrameTime::FromDecimal(seconds * AsDecimal());
}
