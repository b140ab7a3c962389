#pragma once

#include "Engine/DeveloperSettings.h"
#include "QPLocalSettings.generated.h"

/** Comfort settings of the local player. */
UCLASS(Config = EditorPerProjectUserSettings)
class VARNHOLT_API UQPLocalSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	static const UQPLocalSettings* Get() { return GetDefault<UQPLocalSettings>(); }

	/** True if a flying player who reaches the ground starts to walk. */
	UPROPERTY(EditAnywhere, Config)
	bool mEnableAutoLanding = true;
	UPROPERTY(EditAnywhere, Config)
	bool mNoNarrativeMessages = false;
};
