#include "Environment/QPSharedPostProcessSettings.h"

#include "Interfaces/Interface_PostProcessVolume.h"

FPostProcessVolumeProperties UQPSharedPostProcessSettings::GetProperties() const
{
	return {&mPostProcessSettings, mPriority, mBlendRadius, mBlendWeight, true, false};
}
