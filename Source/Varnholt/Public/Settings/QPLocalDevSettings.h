#pragma once

#include "Engine/DeveloperSettings.h"
#include "QPLocalDevSettings.generated.h"

/** What one developer likes while working on the game. */
UCLASS(Config = EditorPerProjectUserSettings)
class VARNHOLT_API UQPLocalDevSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	static const UQPLocalDevSettings* Get() { return GetDefault<UQPLocalDevSettings>(); }

	/** Worlds played inside an editor save themselves, too. */
	UPROPERTY(EditAnywhere, Config)
	bool mEnableAutoSaveInPIE = false;
	/** Menus follow whichever device was used last, a gamepad included. */
	UPROPERTY(EditAnywhere, Config)
	bool mEnableAdaptiveInputUI = false;

	// For editors and their content.

	UPROPERTY(EditAnywhere, Config)
	bool mSkipTutoialInPIE = true;
	UPROPERTY(EditAnywhere, Config)
	bool mShowTarnexSplashWidget = false;
	UPROPERTY(EditAnywhere, Config)
	bool mDisableSaveVersionAndOfflineWarnings = false;
	UPROPERTY(EditAnywhere, Config)
	bool mEnableReducedWaitTime = true;
	/** Seconds. */
	UPROPERTY(EditAnywhere, Config)
	float mReducedWaitTime = 1.f;
	UPROPERTY(EditAnywhere, Config)
	bool mTrailerMode = false;
};
