#include "GameFramework/GameUserSettings.h"
#include "Misc/ConfigCacheIni.h"

void UGameUserSettings::LoadSettings(bool forceReload)
{
	if (forceReload)
	{
		GConfig->Flush(true, GGameUserSettingsIni);
	}
	ReloadConfig();
	ScalabilityQuality = Scalability::GetQualityLevels();
}

void UGameUserSettings::SaveSettings()
{
	SaveConfig();
}

void UGameUserSettings::ApplySettings(bool checkForCommandLineOverrides)
{
	ApplyResolutionSettings(checkForCommandLineOverrides);
	ApplyNonResolutionSettings();
	SaveSettings();
}

void UGameUserSettings::ApplyNonResolutionSettings()
{
	Scalability::SetQualityLevels(ScalabilityQuality);
}

void UGameUserSettings::ConfirmVideoMode()
{
	LastConfirmedFullscreenMode = FullscreenMode;
	LastUserConfirmedResolutionSizeX = ResolutionSizeX;
	LastUserConfirmedResolutionSizeY = ResolutionSizeY;
}

void UGameUserSettings::RunHardwareBenchmark(int32 workScale, float cpuMultiplier, float gpuMultiplier)
{
	ScalabilityQuality = Scalability::BenchmarkQualityLevels(uint32(workScale), cpuMultiplier, gpuMultiplier);
}

void UGameUserSettings::ApplyHardwareBenchmarkResults()
{
	Scalability::SetQualityLevels(ScalabilityQuality);
	SaveSettings();
}
