#include "Settings/QPGlobalSettings.h"

#include "Settings/QPFactorySettings.h"
#include "VarnholtLog.h"

/** The defaults of a configured class, kept for good. */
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
