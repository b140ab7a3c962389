#include "Environment/QPAmbientVolume.h"

#include "Framework/QPWorldSettings.h"

void AQPAmbientVolume::PostRegisterAllComponents()
{
	Super::PostRegisterAllComponents();
	if (AQPWorldSettings* const settings = AQPWorldSettings::Get(this))
	{
		settings->mAmbientVolumes.AddUnique(this);
	}
}

void AQPAmbientVolume::PostUnregisterAllComponents()
{
	Super::PostUnregisterAllComponents();
	if (AQPWorldSettings* const settings = AQPWorldSettings::Get(this))
	{
		settings->mAmbientVolumes.Remove(this);
	}
}
