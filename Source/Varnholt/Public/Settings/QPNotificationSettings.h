#pragma once

#include "Engine/DeveloperSettings.h"
#include "QPNotificationSettings.generated.h"

/** How long ahead players hear of what interrupts them. Seconds, the shortest first. */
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
