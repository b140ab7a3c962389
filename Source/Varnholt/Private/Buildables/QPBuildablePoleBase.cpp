#include "Buildables/QPBuildablePoleBase.h"

FPoleHeightMesh AQPBuildablePoleBase::FindBestHeightMesh(float height) const
{
	FPoleHeightMesh best;
	float nearest = TNumericLimits<float>::Max();
	for (const FPoleHeightMesh& variation :
		mPoleLightweightDataCDO ? mPoleLightweightDataCDO->mPoleVariations : TArray<FPoleHeightMesh>())
	{
		const float distance = FMath::Abs(variation.Height - height);
		if (distance < nearest)
		{
			nearest = distance;
			best = variation;
		}
	}
	return best;
}
