#pragma once

#include "Engine/DeveloperSettings.h"
#include "QPNotificationSettings.generated.h"

/** Warning times before an autosave or a server restart, in seconds. The shortest time comes first. */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPNotificationSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	UPROPERTY(EditAnywhere, Config)
	TArray<float> mAutoSaveNotificationTimings;
	UPROPERTY(EditAnywhere, Config)
	TArray<float> mServerRestartNotificationTimings;
};
