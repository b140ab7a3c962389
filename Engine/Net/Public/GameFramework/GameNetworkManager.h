#pragma once

#include "GameFramework/Info.h"
#include "GameNetworkManager.generated.h"

/** Bandwidth settings of a server that players and hosts can change. They are only stored, because connections find their own speed. */
UCLASS(Config = Game, NotPlaceable)
class ENGINE_API AGameNetworkManager : public AInfo
{
	GENERATED_BODY()

public:
	/** In bytes per second, like the limits below. */
	UPROPERTY(GlobalConfig)
	int32 TotalNetBandwidth = 32000;
	UPROPERTY(GlobalConfig)
	int32 MaxDynamicBandwidth = 7000;
	UPROPERTY(GlobalConfig)
	int32 MinDynamicBandwidth = 4000;
};
