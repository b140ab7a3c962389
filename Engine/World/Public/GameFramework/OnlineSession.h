#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "OnlineSession.generated.h"

/** What a game instance does when sessions of the online service come and go. Its class is the game instance's choice. */
UCLASS(Config = Game)
class ENGINE_API UOnlineSession : public UObject
{
	GENERATED_BODY()
};
