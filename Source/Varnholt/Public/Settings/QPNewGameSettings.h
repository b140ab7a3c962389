#pragma once

#include "Engine/DeveloperSettings.h"
#include "UObject/SoftObjectPtr.h"
#include "QPNewGameSettings.generated.h"

class UWorld;

/** Maps in which new games start. */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPNewGameSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	static const UQPNewGameSettings* Get() { return GetDefault<UQPNewGameSettings>(); }

	/** Map for new games, and for saves whose map no longer exists. */
	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UWorld> mDefaultMap;
	/** Map for new games whose start location option is "TestMap". */
	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UWorld> mTestMap;
};
