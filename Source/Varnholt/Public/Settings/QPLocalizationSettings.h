#pragma once

#include "Engine/DeveloperSettings.h"
#include "UObject/Class.h"
#include "QPLocalizationSettings.generated.h"

/** Where the game's words are. */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPLocalizationSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	static const UQPLocalizationSettings* Get() { return GetDefault<UQPLocalizationSettings>(); }

	/** Below the project's content. Every .csv file in it is a string table, named by its path from here. */
	UPROPERTY(EditAnywhere, Config)
	FString StringTablesFolder;
};
