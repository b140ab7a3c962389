#pragma once

#include "Engine/DeveloperSettings.h"
#include "QPCentralStorageSettings.generated.h"

/** Speed and capacity of the central storage before anything is unlocked. */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPCentralStorageSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	static const UQPCentralStorageSettings* Get() { return GetDefault<UQPCentralStorageSettings>(); }

	/** Seconds for uploading one item. */
	UPROPERTY(EditAnywhere, Config)
	float mDefaultTimeToUpload = 0.f;
	/** Maximum percentage by which unlocks can reduce the upload time. */
	UPROPERTY(EditAnywhere, Config)
	float mMaxTimeToUploadPercentageDecrease = 0.f;
	/** Number of stacks of each item that the central storage can contain before players unlock a higher limit. */
	UPROPERTY(EditAnywhere, Config)
	int32 mDefaultItemStackLimit = 0;
};
