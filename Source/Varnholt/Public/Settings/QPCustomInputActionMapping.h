#pragma once

#include "InputCoreTypes.h"
#include "QPCustomInputActionMapping.generated.h"

/** The player's own key for something that players can do. */
USTRUCT(BlueprintType)
struct FQPCustomInputActionMapping
{
	GENERATED_BODY()

	/** By which the mapping lets players change it. */
	UPROPERTY(BlueprintReadOnly)
	FName ActionName;
	/** The invalid key for none. */
	UPROPERTY(BlueprintReadOnly)
	FKey PrimaryKey;
	/** Held meanwhile. */
	UPROPERTY()
	TArray<FKey> ModifierKeys;
};
