#pragma once

#include "GameFramework/OnlineSession.h"
#include "NetlaceSession.generated.h"

/** The engine's side of an online session: the library keeps sessions itself, so there is nothing left to do. */
UCLASS()
class NETLACE_API UNetlaceSession : public UOnlineSession
{
	GENERATED_BODY()
};
