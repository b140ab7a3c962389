#include "Environment/QPRiverSpline.h"

#include "Splines/QPSoundSplineComponent.h"

void AQPRiverSpline::PostLoad()
{
	Super::PostLoad();
	if (IsValid(mSoundSplineComponent))
	{
		mSoundSplineComponent->DestroyComponent();
		mSoundSplineComponent = nullptr;
	}
}
