#pragma once

#include "Engine/DeveloperSettings.h"
#include "QPCentralStorageSettings.generated.h"

/** How fast and how much the central storage takes before anything is unlocked. */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPCentralStorageSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	static const UQPCentralStorageSettings* Get() { return GetDefault<UQPCentralStorageSettings>(); }

	/** Seconds that a container needs for one item. */
	UPROPERTY(EditAnywhere, Config)
	float mDefaultTimeToUpload = 0.f;
	/** Unlocks make it shorter by no more than this, in percent. */
	UPROPERTY(EditAnywhere, Config)
	float mMaxTimeToUploadPercentageDecrease = 0.f;
	/** Stacks of each kind of item. */
	UPROPERTY(EditAnywhere, Config)
	int32 mDefaultItemStackLimit = 0;
};
