#pragma once

#include "CoreMinimal.h"
#include "UObject/SoftObjectPath.h"
#include "PersistentGlobalIconId.generated.h"

/**
 * Refers to an icon by its library and its ID in that library. Unlike the icon IDs of one world, it also fits other worlds, so blueprint
 * files use it.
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
