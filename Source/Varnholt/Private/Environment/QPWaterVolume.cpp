#include "Environment/QPWaterVolume.h"

#include "Framework/QPWorldSettings.h"

AQPWaterVolume::AQPWaterVolume()
{
	bWaterVolume = true;
}

void AQPWaterVolume::PostRegisterAllComponents()
{
	Super::PostRegisterAllComponents();
	if (AQPWorldSettings* const settings = AQPWorldSettings::Get(this))
	{
		settings->mWaterVolumes.AddUnique(this);
	}
}

void AQPWaterVolume::PostUnregisterAllComponents()
{
	Super::PostUnregisterAllComponents();
	if (AQPWorldSettings* const settings = AQPWorldSettings::Get(this))
	{
		settings->mWaterVolumes.Remove(this);
	}
}
