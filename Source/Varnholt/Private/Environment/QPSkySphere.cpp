#include "Environment/QPSkySphere.h"

#include "Environment/QPAtmosphereUpdater.h"

void AQPSkySphere::SetDirectionalLightIntensityMultiplierOverride(float multiplier)
{
	if (UQPAtmosphereUpdater* const updater = UQPAtmosphereUpdater::AtmosphereUpdaterStatic)
	{
		updater->mDirectionalLightIntensityMultiplier = FMath::Clamp(multiplier, 0.f, 1.f);
	}
}

float AQPSkySphere::GetDirectionalLightIntensityMultiplierOverride()
{
	const UQPAtmosphereUpdater* const updater = UQPAtmosphereUpdater::AtmosphereUpdaterStatic;
	return updater ? updater->mDirectionalLightIntensityMultiplier : 1.f;
}
