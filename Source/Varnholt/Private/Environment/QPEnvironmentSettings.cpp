#include "Environment/QPEnvironmentSettings.h"

#include "Settings/QPGlobalSettings.h"

UMaterialParameterCollection* UQPEnvironmentSettings::GetWorldBoundsParameters()
{
	return UQPGlobalSettings::GetEnvironmentSettingsCDO()->mWorldBoundsParameters;
}

UMaterialParameterCollection* UQPEnvironmentSettings::GetWeatherParameters()
{
	return UQPGlobalSettings::GetEnvironmentSettingsCDO()->mWeatherParameters;
}
