#include "Buildables/QPBuildablePoleBase.h"

#include "Holograms/Logistics/QPConveyorLiftHologram.h"
#include "Holograms/Logistics/QPPipelineSupportHologram.h"
#include "Holograms/Logistics/QPPoleHologram.h"
#include "Holograms/Structures/QPSignPoleHologram.h"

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

bool AQPBuildablePoleBase::IsUpright(const AQPHologram* hologram)
{
	return (Cast<AQPPoleHologram>(hologram) && !Cast<AQPSignPoleHologram>(hologram)) ||
		   Cast<AQPPipelineSupportHologram>(hologram) || Cast<AQPConveyorLiftHologram>(hologram);
}

bool AQPBuildablePoleBase::ShouldShowCenterGuidelinesForHologram(const AQPHologram* hologram) const
{
	return IsUpright(hologram);
}
