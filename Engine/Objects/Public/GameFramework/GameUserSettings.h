#pragma once

#include "Math/IntPoint.h"
#include "Scalability.h"
#include "UObject/Object.h"
#include "GameUserSettings.generated.h"

/**
 * Settings of the local user, which are saved in the user's own file.
 *
 * There is only one object. Its class is set in the engine configuration. To get the object, call UEngine::GetGameUserSettings. Game thread
 * only.
 */
UCLASS(Config = GameUserSettings)
class ENGINE_API UGameUserSettings : public UObject
{
	GENERATED_BODY()
public:
	/** With `forceReload`, the file is read again even if it is cached. */
	virtual void LoadSettings(bool forceReload = false);
	virtual void SaveSettings();

	/** Applies all settings, then saves them. */
	virtual void ApplySettings(bool checkForCommandLineOverrides);
	virtual void ApplyNonResolutionSettings();
	/** Does nothing, because this engine is headless. */
	virtual void ApplyResolutionSettings(bool checkForCommandLineOverrides) {}
	/** Called when the user confirms the new video mode. */
	virtual void ConfirmVideoMode();

	virtual void RunHardwareBenchmark(int32 workScale = 10, float cpuMultiplier = 1.0f, float gpuMultiplier = 1.0f);
	virtual void ApplyHardwareBenchmarkResults();
	/** Returns 0 if there is no limit. */
	virtual float GetEffectiveFrameRateLimit() { return FrameRateLimit; }

	FIntPoint GetScreenResolution() const { return FIntPoint(int32(ResolutionSizeX), int32(ResolutionSizeY)); }

	Scalability::FQualityLevels ScalabilityQuality;

protected:
	UPROPERTY(Config)
	uint32 ResolutionSizeX = 1920;
	UPROPERTY(Config)
	uint32 ResolutionSizeY = 1080;
	UPROPERTY(Config)
	uint32 LastUserConfirmedResolutionSizeX = 1920;
	UPROPERTY(Config)
	uint32 LastUserConfirmedResolutionSizeY = 1080;
	/** Window mode. 0: full screen. 1: window in the size of the screen. 2: window. */
	UPROPERTY(Config)
	int32 FullscreenMode = 1;
	UPROPERTY(Config)
	int32 LastConfirmedFullscreenMode = 1;
	UPROPERTY(Config)
	int32 PreferredFullscreenMode = 1;
	UPROPERTY(Config)
	bool bUseVSync = false;
	UPROPERTY(Config)
	float FrameRateLimit = 0.0f;
};
