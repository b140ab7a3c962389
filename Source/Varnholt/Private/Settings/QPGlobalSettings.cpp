#include "Settings/QPGlobalSettings.h"

#include "Environment/QPDropPodSettings.h"
#include "Environment/QPEnvironmentSettings.h"
#include "Progression/QPHardDriveSettings.h"
#include "Settings/QPFactorySettings.h"
#include "VarnholtLog.h"

/** Returns the default object of the configured class, which is never garbage-collected. */
template <typename T>
static const T* FindSettings(const TSoftClassPtr<T>& configured)
{
	UClass* type = configured.LoadSynchronous();
	if (!type)
	{
		UE_LOG(LogGame, Error, TEXT("The configuration names no class for %s: native defaults are used"),
			*T::StaticClass()->GetName());
		type = T::StaticClass();
	}
	T* const settings = static_cast<T*>(type->GetDefaultObject());
	settings->AddToRoot();
	return settings;
}

const UQPFactorySettings* UQPGlobalSettings::GetFactorySettingsCDO()
{
	static const UQPFactorySettings* const settings = FindSettings(GetDefault<UQPGlobalSettings>()->mFactorySettings);
	return settings;
}

const UQPDropPodSettings* UQPGlobalSettings::GetDropPodSettingsCDO()
{
	static const UQPDropPodSettings* const settings = FindSettings(GetDefault<UQPGlobalSettings>()->mDropPodSettings);
	return settings;
}

const UQPHardDriveSettings* UQPGlobalSettings::GetHardDriveSettingsCDO()
{
	static const UQPHardDriveSettings* const settings = FindSettings(GetDefault<UQPGlobalSettings>()->mHardDriveSettings);
	return settings;
}

const UQPEnvironmentSettings* UQPGlobalSettings::GetEnvironmentSettingsCDO()
{
	static const UQPEnvironmentSettings* const settings = FindSettings(GetDefault<UQPGlobalSettings>()->mEnvironmentSettings);
	return settings;
}
