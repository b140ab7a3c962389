#pragma once

#include "Engine/DeveloperSettings.h"
#include "UObject/SoftObjectPtr.h"
#include "QPNewGameSettings.generated.h"

class UWorld;

/** Where new games begin. */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPNewGameSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	static const UQPNewGameSettings* Get() { return GetDefault<UQPNewGameSettings>(); }

	/** Also for saves whose map is gone. */
	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UWorld> mDefaultMap;
	/** For the start location "TestMap". */
	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UWorld> mTestMap;
};
