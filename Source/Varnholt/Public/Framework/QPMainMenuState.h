#pragma once

#include "GameFramework/GameState.h"
#include "QPMainMenuState.generated.h"

class UQPFrontendStateComponent;

/** Game state of the main menu. Its component shows the menu, and logs in the local player. */
UCLASS()
class VARNHOLT_API AQPMainMenuState : public AGameState
{
	GENERATED_BODY()
public:
	AQPMainMenuState();

private:
	UPROPERTY()
	TObjectPtr<UQPFrontendStateComponent> mFrontendState;
};
