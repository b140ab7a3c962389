#include "Engine/World.h"
#include "GameFramework/GameMode.h"
#include "GameFramework/GameSession.h"
#include "GameFramework/GameStateBase.h"

// How a game begins on the server: rules and session first, then the game state, then play.

namespace MatchState
{
	const FName EnteringMap(TEXT("EnteringMap"));
	const FName WaitingToStart(TEXT("WaitingToStart"));
	const FName InProgress(TEXT("InProgress"));
	const FName WaitingPostMatch(TEXT("WaitingPostMatch"));
	const FName LeavingMap(TEXT("LeavingMap"));
	const FName Aborted(TEXT("Aborted"));
}

TSubclassOf<AGameSession> AGameModeBase::GetGameSessionClass() const
{
	return GameSessionClass ? GameSessionClass : TSubclassOf<AGameSession>(AGameSession::StaticClass());
}

void AGameModeBase::InitGame(const FString&, const FString& options, FString&)
{
	OptionsString = options;
	FActorSpawnParameters parameters;
	parameters.Instigator = GetInstigator();
	GameSession = GetWorld()->SpawnActor<AGameSession>(GetGameSessionClass().Get(), parameters);
	GameSession->InitOptions(options);
}

void AGameModeBase::PreInitializeComponents()
{
	Super::PreInitializeComponents();
	FActorSpawnParameters parameters;
	parameters.Instigator = GetInstigator();
	GameState = GetWorld()->SpawnActor<AGameStateBase>(GameStateClass.Get(), parameters);
	GameState->AuthorityGameMode = this;
	GameState->GameModeClass = GetClass();
	InitGameState();
}

void AGameModeBase::InitGameState()
{
	GameState->SpectatorClass = SpectatorClass;
}

void AGameModeBase::StartPlay()
{
	GameState->HandleBeginPlay();
}

void AGameSession::InitOptions(const FString&) {}
