#pragma once

#include "Math/IntPoint.h"
#include "Scalability.h"
#include "UObject/Object.h"
#include "GameUserSettings.generated.h"

/**
 * What the person at this machine has chosen, kept in a file of their own.
 *
 * One object for the process, of the class that the engine configuration names; the engine object hands it out. Game thread.
 */
UCLASS(Config = GameUserSettings)
class ENGINE_API UGameUserSettings : public UObject
{
	GENERATED_BODY()
public:
	/** Fills the members from the file; when forced, from what stands in it now. */
	virtual void LoadSettings(bool forceReload = false);
	virtual void SaveSettings();

	/** Puts everything to use, then saves. */
	virtual void ApplySettings(bool checkForCommandLineOverrides);
	virtual void ApplyNonResolutionSettings();
	/** There is no window: who asks for its mode and size gets these members. */
	virtual void ApplyResolutionSettings(bool checkForCommandLineOverrides) {}
	/** The person sees the picture and wants to keep it. */
	virtual void ConfirmVideoMode();

	virtual void RunHardwareBenchmark(int32 workScale = 10, float cpuMultiplier = 1.0f, float gpuMultiplier = 1.0f);
	virtual void ApplyHardwareBenchmarkResults();
	/** 0 for none. */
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
	/** 0 full screen, 1 a window as large as the screen, 2 a window. */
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
