#pragma once

#include "CoreMinimal.h"
#include "UObject/SoftObjectPath.h"
#include "PersistentGlobalIconId.generated.h"

/**
 * Refers to an icon by its library and its ID in that library. This reference is valid in all worlds, so it is used in files of
 * constructions that players have saved as blueprints. Other icon IDs are only valid in one world.
 */
USTRUCT(BlueprintType)
struct FPersistentGlobalIconId
{
	GENERATED_BODY()

	/** Empty for the game's own icon library. */
	UPROPERTY(SaveGame, BlueprintReadWrite)
	FSoftObjectPath IconLibrary;
	UPROPERTY(SaveGame, BlueprintReadWrite)
	int32 IconID = INDEX_NONE;
};
