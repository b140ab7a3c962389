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

/** Hears what a player looks at. */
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
