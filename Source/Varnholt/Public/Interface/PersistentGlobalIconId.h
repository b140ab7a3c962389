#pragma once

#include "CoreMinimal.h"
#include "UObject/SoftObjectPath.h"
#include "PersistentGlobalIconId.generated.h"

/** An icon as files name it that leave their world: its library, and its number there. */
USTRUCT(BlueprintType)
struct FPersistentGlobalIconId
{
	GENERATED_BODY()

	/** Empty for the game's own. */
	UPROPERTY(SaveGame, BlueprintReadWrite)
	FSoftObjectPath IconLibrary;
	UPROPERTY(SaveGame, BlueprintReadWrite)
	int32 IconID = INDEX_NONE;
};
