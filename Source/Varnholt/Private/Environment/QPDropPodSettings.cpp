#include "Environment/QPDropPodSettings.h"

#include "Settings/QPGlobalSettings.h"

const UQPDropPodSettings* UQPDropPodSettings::Get()
{
	return UQPGlobalSettings::GetDropPodSettingsCDO();
}
