#include "Equipment/QPDowsingStick.h"

#include "Environment/QPWaterVolume.h"
#include "Framework/QPWorldSettings.h"

void AQPDowsingStick::Tick(float dt)
{
	Super::Tick(dt);
	if (mWaterVolumes.IsEmpty())
	{
		// Asks the world settings in each frame while there is no water. This is fast, whereas a search through all actors would take
		// milliseconds.
		const AQPWorldSettings* const settings = AQPWorldSettings::Get(this);
		mWaterVolumes = settings ? settings->mWaterVolumes : mWaterVolumes;
	}
	for (int32 count = FMath::Min(mNumVolumesPerTick, mWaterVolumes.Num()); count > 0; --count)
	{
		if (const AQPWaterVolume* const volume = mWaterVolumes[mNextVolumeIndex]; IsValid(volume))
		{
			const double distance = FVector::Dist(volume->GetActorLocation(), GetActorLocation()) -
									volume->GetComponentsBoundingBox().GetExtent().Size();
			if (mBestVolumeIndex == INDEX_NONE || distance < mBestVolumeDistance)
			{
				mBestVolumeIndex = mNextVolumeIndex;
				mBestVolumeDistance = distance;
			}
		}
		if (++mNextVolumeIndex == mWaterVolumes.Num())
		{
			FinishPass();
		}
	}
}

void AQPDowsingStick::FinishPass()
{
	mNextVolumeIndex = 0;
	const int32 best = Exchange(mBestVolumeIndex, INDEX_NONE);
	if (best != INDEX_NONE && IsValid(mWaterVolumes[best].Get()))
	{
		mWaterLocation = mWaterVolumes[best]->GetActorLocation();
	}
}
