#include "Splines/QPSplinePath.h"

#include "Components/SplineComponent.h"

AQPSplinePath::AQPSplinePath()
{
	mSpline = CreateDefaultSubobject<USplineComponent>(TEXT("Spline"));
	mSpline->SetupAttachment(RootComponent);
	mSpline->SetMobility(EComponentMobility::Movable);
	mSpline->SetCollisionEnabled(ECollisionEnabled::NoCollision);
}
