#pragma once

#include "GameFramework/OnlineSession.h"
#include "NetlaceSession.generated.h"

/** Session class for the engine. Empty, because the library manages sessions itself. */
UCLASS()
class NETLACE_API UNetlaceSession : public UOnlineSession
{
	GENERATED_BODY()
};
