#pragma once

#include "Engine/DeveloperSettings.h"
#include "UObject/Class.h"
#include "UObject/SoftObjectPtr.h"
#include "QPLocalizationSettings.generated.h"

class UDataTable;

/** Location of the game's texts. */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPLocalizationSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	static const UQPLocalizationSettings* Get() { return GetDefault<UQPLocalizationSettings>(); }

	/** Folder inside the project's content. Each .csv file in it is a string table, named by its relative path. */
	UPROPERTY(EditAnywhere, Config)
	FString StringTablesFolder;

	UFUNCTION(BlueprintPure)
	static TSoftObjectPtr<UDataTable> GetOptionsMenuLanugagesDataTable() { return Get()->mOptionsMenuLanugagesDataTable; }

private:
	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UDataTable> mOptionsMenuLanugagesDataTable;
};
