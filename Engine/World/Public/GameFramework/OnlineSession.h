#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "OnlineSession.generated.h"

/** Handles sessions of the online service. The game instance chooses the class. */
UCLASS(Config = Game)
class ENGINE_API UOnlineSession : public UObject
{
	GENERATED_BODY()
};
