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

	/** Stacks of each kind of item. */
	UPROPERTY(EditAnywhere, Config)
	int32 mDefaultItemStackLimit = 0;
};
