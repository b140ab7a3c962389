#include "PlayersGame.h"

#include "Framework/QPGameState.h"
#include "GameFramework/Pawn.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "SampleContent.h"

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
	return LoadSample<APawn>(TEXT("Players/BP_Player"));
}
