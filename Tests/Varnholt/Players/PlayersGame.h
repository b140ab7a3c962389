#pragma once

#include "GameFramework/GameMode.h"
#include "PlayersGame.generated.h"

/** Game mode with the services of the module and the players of the sample game. */
UCLASS()
class APlayersGameMode : public AGameMode
{
	GENERATED_BODY()
public:
	APlayersGameMode();
	void InitGameState() override;
	UClass* GetDefaultPawnClassForController_Implementation(AController* controller) override;
};

/** Records what a player looks at. */
UCLASS()
class UUseListener : public UObject
{
	GENERATED_BODY()
public:
	UFUNCTION()
	void Hear(bool isValid, AActor* actor)
	{
		++Updates;
		SeesSomething = isValid;
	}

	int32 Updates = 0;
	bool SeesSomething = false;
};
