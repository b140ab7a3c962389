#include "Environment/QPAmbientSoundSpline.h"

#include "Components/SplineComponent.h"

AQPAmbientSoundSpline::AQPAmbientSoundSpline()
{
	mSpline = CreateDefaultSubobject<USplineComponent>(TEXT("Spline"));
	RootComponent = mSpline;
}
