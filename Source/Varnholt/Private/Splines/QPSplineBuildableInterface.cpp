#include "Splines/QPSplineBuildableInterface.h"

#include "Components/SplineComponent.h"

FBox IQPSplineBuildableInterface::GetSplineBoundingBox() const
{
	const USplineComponent* const SplineComponent = GetSplineComponent();
	check(SplineComponent);
	const float half = SplineComponent->GetSplineLength() / 2;
	return FBox::BuildAABB(SplineComponent->GetLocationAtDistanceAlongSpline(half, ESplineCoordinateSpace::World), FVector(half));
}
