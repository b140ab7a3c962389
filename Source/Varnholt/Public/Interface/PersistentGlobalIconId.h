#pragma once

#include "CoreMinimal.h"
#include "UObject/SoftObjectPath.h"
#include "PersistentGlobalIconId.generated.h"

/** Reference to an icon that stays valid outside its world, for example in blueprint files: the icon library and the ID inside it. */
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
