#include "Pipes/Tubes/QPTubeWay.h"

#include "Components/SplineComponent.h"

using namespace ESplineCoordinateSpace;

float FQPTubeWay::GetLength() const
{
	return Course ? Course->GetSplineLength() : 0;
}

void FQPTubeWay::GetPlace(float distance, FVector& out_location, FVector& out_direction) const
{
	if (Course)
	{
		const float key = Course->GetInputKeyAtDistanceAlongSpline(distance);
		out_location = Course->GetLocationAtSplineInputKey(key, World);
		out_direction = Course->GetDirectionAtSplineInputKey(key, World);
	}
}

UQPPipeConnectionComponentBase* FQPTubeWay::GetEndAt(float distance) const
{
	return distance <= 0 ? Begin : distance >= GetLength() ? End : nullptr;
}

UQPPipeConnectionComponentBase* FQPTubeWay::GetOtherEnd(const UQPPipeConnectionComponentBase* end) const
{
	return !end ? nullptr : end == Begin ? End : end == End ? Begin : nullptr;
}
