#pragma once

#include "CoreMinimal.h"
#include "Engine/DeveloperSettings.h"
#include "Templates/SubclassOf.h"
#include "UObject/SoftObjectPtr.h"
#include "QPUnlockSettings.generated.h"

class UQPSchematic;

UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPUnlockSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	static const UQPUnlockSettings* Get() { return GetDefault<UQPUnlockSettings>(); }

	/** Schematic that gives its buyer a checkmark beside the player name. Null if not set. */
	UFUNCTION(BlueprintPure)
	static TSubclassOf<UQPSchematic> GetCheckmarkSchematicClass();

private:
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<UQPSchematic> mCheckmarkSchematic;
};
