#pragma once

#include "GameFramework/Info.h"
#include "GameNetworkManager.generated.h"

/**
 * Bandwidth settings of a server. Players and hosts can change them, but they have no effect, because connections measure their own speed.
 */
UCLASS(Config = Game, NotPlaceable)
class ENGINE_API AGameNetworkManager : public AInfo
{
	GENERATED_BODY()

public:
	/** Total bandwidth in bytes per second. The limits below are also in bytes per second. */
	UPROPERTY(GlobalConfig)
	int32 TotalNetBandwidth = 32000;
	UPROPERTY(GlobalConfig)
	int32 MaxDynamicBandwidth = 7000;
	UPROPERTY(GlobalConfig)
	int32 MinDynamicBandwidth = 4000;
};
