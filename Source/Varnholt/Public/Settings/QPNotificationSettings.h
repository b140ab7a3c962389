#pragma once

#include "Engine/DeveloperSettings.h"
#include "QPNotificationSettings.generated.h"

/** How many seconds before an autosave or a server restart players are warned. The shortest time comes first. */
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
