#include "Pipes/QPFluidBox.h"

#include "Serialization/Archive.h"

bool FFluidBox::Serialize(FArchive& archive)
{
	if (archive.IsSaveGame())
	{
		archive << Content;
		// A single invalid value would spread through the whole network.
		if (archive.IsLoading() && !(FMath::IsFinite(Content) && Content >= 0))
		{
			Content = 0;
		}
	}
	return true;
}

float FFluidBox::OVERFILL_USED_FOR_PRESSURE_PCT = 0.75f;
float FFluidBox::PRESSURE_LOSS = 0.98f;

void FFluidBox::Reset()
{
	Content = ContentBelowPrecision = 0;
	FlowThrough = FlowFill = FlowDrain = 0;
	Pressure = LastPressureDelta = 0;
	PressureGroup = LastPressureGroup = INDEX_NONE;
}

void FFluidBox::SetUpAsPipe(const FVector& begin, const FVector& end, float pipeRadius)
{
	const float first = float(begin.Z * 0.01);
	const float second = float(end.Z * 0.01);
	const double slope = FMath::Clamp((end - begin).GetSafeNormal().Z, -1., 1.);
	// A box without height would divide by zero, and the whole network would lose its fluid.
	constexpr float LeastRadius = 1;
	const float diameter = 2 * FMath::Max(pipeRadius, LeastRadius) * 0.01f;
	Elevation = (first + second) / 2;
	LowElevation = FMath::Min(first, second);
	HighElevation = FMath::Max(first, second);
	Height = HighElevation - LowElevation + diameter * float(FMath::Sqrt(1 - slope * slope));
	FlowHeight = FMath::Min(diameter, Height);
}
