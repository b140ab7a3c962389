#pragma once

#include "Engine/DeveloperSettings.h"
#include "QPLocalSettings.generated.h"

/** Conveniences for the person at this machine. */
UCLASS(Config = EditorPerProjectUserSettings)
class VARNHOLT_API UQPLocalSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	static const UQPLocalSettings* Get() { return GetDefault<UQPLocalSettings>(); }

	/** Whoever flies down to the ground walks on. */
	UPROPERTY(EditAnywhere, Config)
	bool mEnableAutoLanding = true;
	/** The story is silent. */
	UPROPERTY(EditAnywhere, Config)
	bool mNoNarrativeMessages = false;
};
