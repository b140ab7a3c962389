#include "Holograms/QPFactoryHologram.h"

void AQPFactoryHologram::SetHologramLocationAndRotation(const FHitResult& hitResult)
{
	Super::SetHologramLocationAndRotation(hitResult);
	if (mSnapToGuideLines && !mIsSnappedToClearanceBox)
	{
		SnapHologramToGuidelines();
	}
}
