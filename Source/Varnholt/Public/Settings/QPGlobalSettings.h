#pragma once

#include "Engine/DeveloperSettings.h"
#include "UObject/SoftObjectPtr.h"
#include "QPGlobalSettings.generated.h"

class UQPDropPodSettings;
class UQPEnvironmentSettings;
class UQPFactorySettings;
class UQPHardDriveSettings;

/** Names the Blueprint classes whose class default objects hold the game's settings. */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPGlobalSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	// These functions never return null. If no class is configured, they log an error and return the native defaults.

	UFUNCTION(BlueprintPure)
	static const UQPFactorySettings* GetFactorySettingsCDO();
	UFUNCTION(BlueprintPure)
	static const UQPDropPodSettings* GetDropPodSettingsCDO();
	UFUNCTION(BlueprintPure)
	static const UQPHardDriveSettings* GetHardDriveSettingsCDO();
	UFUNCTION(BlueprintPure)
	static const UQPEnvironmentSettings* GetEnvironmentSettingsCDO();

protected:
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<UQPFactorySettings> mFactorySettings;
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<UQPDropPodSettings> mDropPodSettings;
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<UQPHardDriveSettings> mHardDriveSettings;
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<UQPEnvironmentSettings> mEnvironmentSettings;
};
