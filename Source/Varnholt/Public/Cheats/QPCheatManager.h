#pragma once

#include "GameFramework/CheatManager.h"
#include "QPCheatManager.generated.h"

/** The cheats of one player. The server makes it where cheats are allowed, and the player's own machine knows it. */
UCLASS()
class VARNHOLT_API UQPCheatManager : public UCheatManager
{
	GENERATED_BODY()
public:
	bool IsSupportedForNetworking() const override { return true; }
};
