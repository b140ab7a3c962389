#pragma once

#include "GameFramework/Info.h"
#include "GameNetworkManager.generated.h"

/** Keeps the settings of a server's line that players and hosts change. Plain numbers: connections find their own speed. */
UCLASS(Config = Game, NotPlaceable)
class ENGINE_API AGameNetworkManager : public AInfo
{
	GENERATED_BODY()

public:
	/** Bytes a second. */
	UPROPERTY(GlobalConfig)
	int32 TotalNetBandwidth = 32000;
	UPROPERTY(GlobalConfig)
	int32 MaxDynamicBandwidth = 7000;
	UPROPERTY(GlobalConfig)
	int32 MinDynamicBandwidth = 4000;
};
