#include "PlayersGame.h"

#include "Framework/QPGameState.h"
#include "GameFramework/Pawn.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"

APlayersGameMode::APlayersGameMode()
{
	GameStateClass = AQPGameState::StaticClass();
	PlayerControllerClass = AQPPlayerController::StaticClass();
	PlayerStateClass = AQPPlayerState::StaticClass();
}

void APlayersGameMode::InitGameState()
{
	Super::InitGameState();
	GetGameState<AQPGameState>()->Init();
}

UClass* APlayersGameMode::GetDefaultPawnClassForController_Implementation(AController*)
{
	return LoadClass<APawn>(nullptr, TEXT("/Game/Players/BP_Player.BP_Player_C"));
}
