#pragma once

#include "GameFramework/GameMode.h"
#include "PlayersGame.generated.h"

/** The module's services, and the sample game's players. */
UCLASS()
class APlayersGameMode : public AGameMode
{
	GENERATED_BODY()
public:
	APlayersGameMode();
	void InitGameState() override;
	UClass* GetDefaultPawnClassForController_Implementation(AController* controller) override;
};
