#pragma once

#include "GameFramework/PlayerStart.h"
#include "QPPlayerStartTradingPost.generated.h"

/** Player start at the trading post. Players respawn there as soon as the trading post is built. */
UCLASS()
class VARNHOLT_API AQPPlayerStartTradingPost : public APlayerStart
{
	GENERATED_BODY()
public:
	static const FName STATIC_PLAYER_START_TAG;

	AQPPlayerStartTradingPost();
};
