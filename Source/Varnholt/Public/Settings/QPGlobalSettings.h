#pragma once

#include "Engine/DeveloperSettings.h"
#include "UObject/SoftObjectPtr.h"
#include "QPGlobalSettings.generated.h"

class UQPFactorySettings;

/** Names the classes of the content whose defaults are the game's settings. */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPGlobalSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	/** Never null: without a class in the configuration, an error in the log and the native defaults. */
	UFUNCTION(BlueprintPure)
	static const UQPFactorySettings* GetFactorySettingsCDO();

protected:
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<UQPFactorySettings> mFactorySettings;
};
