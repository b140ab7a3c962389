#pragma once

#include "GameFramework/GameState.h"
#include "QPMainMenuState.generated.h"

class UQPFrontendStateComponent;

/** The state of the main menu's world: with it, the menu appears and the person at this machine is logged in. */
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
