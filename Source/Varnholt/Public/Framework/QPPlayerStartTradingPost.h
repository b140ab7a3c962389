#pragma once

#include "GameFramework/PlayerStart.h"
#include "QPPlayerStartTradingPost.generated.h"

/** The place at the trading post where players come back to life, once it is built. */
UCLASS()
class VARNHOLT_API AQPPlayerStartTradingPost : public APlayerStart
{
	GENERATED_BODY()
public:
	static const FName STATIC_PLAYER_START_TAG;

	AQPPlayerStartTradingPost();
};
