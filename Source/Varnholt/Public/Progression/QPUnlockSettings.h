#pragma once

#include "CoreMinimal.h"
#include "Engine/DeveloperSettings.h"
#include "Templates/SubclassOf.h"
#include "UObject/SoftObjectPtr.h"
#include "QPUnlockSettings.generated.h"

class UQPSchematic;

/** What the game's configuration says of unlocks. */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPUnlockSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	static const UQPUnlockSettings* Get() { return GetDefault<UQPUnlockSettings>(); }

	/** Whoever buys it gets a mark beside the name. Null where there is none. */
	UFUNCTION(BlueprintPure)
	static TSubclassOf<UQPSchematic> GetCheckmarkSchematicClass();

private:
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<UQPSchematic> mCheckmarkSchematic;
};
