#pragma once

#include "Engine/DeveloperSettings.h"
#include "QPLocalDevSettings.generated.h"

/** Preferences of one developer. */
UCLASS(Config = EditorPerProjectUserSettings)
class VARNHOLT_API UQPLocalDevSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	static const UQPLocalDevSettings* Get() { return GetDefault<UQPLocalDevSettings>(); }

	/** True if worlds that are played inside the editor save themselves automatically. */
	UPROPERTY(EditAnywhere, Config)
	bool mEnableAutoSaveInPIE = false;
	/** True if menus adapt to the input device that was used last, including gamepads. */
	UPROPERTY(EditAnywhere, Config)
	bool mEnableAdaptiveInputUI = false;

	// Used only by the editor and by Blueprints

	UPROPERTY(EditAnywhere, Config)
	bool mSkipTutoialInPIE = true;
	UPROPERTY(EditAnywhere, Config)
	bool mShowTarnexSplashWidget = false;
	UPROPERTY(EditAnywhere, Config)
	bool mDisableSaveVersionAndOfflineWarnings = false;
	UPROPERTY(EditAnywhere, Config)
	bool mEnableReducedWaitTime = true;
	/** Wait time in seconds if mEnableReducedWaitTime is true. */
	UPROPERTY(EditAnywhere, Config)
	float mReducedWaitTime = 1.f;
	UPROPERTY(EditAnywhere, Config)
	bool mTrailerMode = false;
};
