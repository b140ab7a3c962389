#pragma once

#include "InputCoreTypes.h"
#include "QPCustomInputActionMapping.generated.h"

/** Key that the player has assigned to an input action. */
USTRUCT(BlueprintType)
struct FQPCustomInputActionMapping
{
	GENERATED_BODY()

	/** Name of the player-mappable key setting. */
	UPROPERTY(BlueprintReadOnly)
	FName ActionName;
	/** Invalid if the action has no key. */
	UPROPERTY(BlueprintReadOnly)
	FKey PrimaryKey;
	UPROPERTY()
	TArray<FKey> ModifierKeys;
};
