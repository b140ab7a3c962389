#include "Environment/QPAtmosphereVolume.h"

#include "Framework/QPWorldSettings.h"

void AQPAtmosphereVolume::PostRegisterAllComponents()
{
	Super::PostRegisterAllComponents();
	AQPWorldSettings* const settings = AQPWorldSettings::Get(this);
	if (settings && !settings->mFogVolumes.Contains(this))
	{
		int32 place = 0;
		while (place < settings->mFogVolumes.Num() && settings->mFogVolumes[place]->GetPriority() <= mPriority)
		{
			++place;
		}
		settings->mFogVolumes.Insert(this, place);
	}
}

void AQPAtmosphereVolume::PostUnregisterAllComponents()
{
	Super::PostUnregisterAllComponents();
	if (AQPWorldSettings* const settings = AQPWorldSettings::Get(this))
	{
		settings->mFogVolumes.Remove(this);
	}
}
