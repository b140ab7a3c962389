#include "GameFramework/GameMode.h"

#include "Engine/World.h"
#include "GameFramework/GameSession.h"
#include "GameFramework/GameState.h"
#include "GameFramework/PlayerController.h"
#include "GameFramework/PlayerState.h"
#include "GameFramework/WorldSettings.h"

namespace MatchState
{
	const FName EnteringMap(TEXT("EnteringMap"));
	const FName WaitingToStart(TEXT("WaitingToStart"));
	const FName InProgress(TEXT("InProgress"));
	const FName WaitingPostMatch(TEXT("WaitingPostMatch"));
	const FName LeavingMap(TEXT("LeavingMap"));
}

AGameMode::AGameMode(const FObjectInitializer& initializer) : Super(initializer)
{
	PrimaryActorTick.bCanEverTick = true;
	PrimaryActorTick.bTickEvenWhenPaused = true;
	GameStateClass = AGameState::StaticClass();
	MatchState = MatchState::EnteringMap;
}

void AGameMode::SetMatchState(FName newState)
{
	if (MatchState == newState)
	{
		return;
	}
	MatchState = newState;
	OnMatchStateSet();
	if (AGameState* const state = GetGameState<AGameState>())
	{
		state->SetMatchState(newState);
	}
}

void AGameMode::OnMatchStateSet()
{
	if (MatchState == MatchState::WaitingToStart)
	{
		HandleMatchIsWaitingToStart();
	}
	else if (MatchState == MatchState::InProgress)
	{
		HandleMatchHasStarted();
	}
	else if (MatchState == MatchState::WaitingPostMatch)
	{
		HandleMatchHasEnded();
	}
	else if (MatchState == MatchState::LeavingMap)
	{
		HandleLeavingMap();
	}
}

bool AGameMode::HasMatchStarted() const
{
	return MatchState != MatchState::EnteringMap && MatchState != MatchState::WaitingToStart;
}

bool AGameMode::IsMatchInProgress() const
{
	return MatchState == MatchState::InProgress;
}

void AGameMode::StartPlay()
{
	SetMatchState(MatchState::WaitingToStart);
	if (ReadyToStartMatch())
	{
		StartMatch();
	}
}

void AGameMode::Tick(float deltaSeconds)
{
	Super::Tick(deltaSeconds);
	if (MatchState == MatchState::WaitingToStart && ReadyToStartMatch())
	{
		StartMatch();
	}
	if (MatchState == MatchState::InProgress && ReadyToEndMatch())
	{
		EndMatch();
	}
}

bool AGameMode::ReadyToStartMatch_Implementation()
{
	return !bDelayedStart;
}

void AGameMode::StartMatch()
{
	if (!HasMatchStarted())
	{
		SetMatchState(MatchState::InProgress);
	}
}

void AGameMode::EndMatch()
{
	if (IsMatchInProgress())
	{
		SetMatchState(MatchState::WaitingPostMatch);
	}
}

void AGameMode::HandleMatchIsWaitingToStart()
{
	GameSession->HandleMatchIsWaitingToStart();
	Super::StartPlay();
}

void AGameMode::HandleMatchHasStarted()
{
	GameSession->HandleMatchHasStarted();
	GetWorld()->BlockTillLevelStreamingCompleted();
	// Spawns pawns for the players who joined before the match started.
	for (auto player = GetWorld()->GetPlayerControllerIterator(); player; ++player)
	{
		if (!(*player)->GetPawn())
		{
			HandleStartingNewPlayer(player->Get());
		}
	}
	GetWorld()->GetWorldSettings()->NotifyMatchStarted();
}

void AGameMode::HandleMatchHasEnded()
{
	GameSession->HandleMatchHasEnded();
}

void AGameMode::ProcessServerTravel(const FString& url, bool absolute)
{
	SetMatchState(MatchState::LeavingMap);
	Super::ProcessServerTravel(url, absolute);
}

void AGameMode::PostLogin(APlayerController* newPlayer)
{
	// Called before the base function, so that all later steps use the restored player state.
	FindInactivePlayer(newPlayer);
	Super::PostLogin(newPlayer);
}

bool AGameMode::PlayerCanRestart_Implementation(APlayerController* Player)
{
	return IsMatchInProgress() && Super::PlayerCanRestart_Implementation(Player);
}

void AGameMode::Logout(AController* exiting)
{
	Super::Logout(exiting);
	APlayerController* const player = Cast<APlayerController>(exiting);
	if (player && IsValid(player->PlayerState) && !MustSpectate(player))
	{
		AddInactivePlayer(player->PlayerState, player);
	}
}

void AGameMode::AddInactivePlayer(APlayerState* playerState, APlayerController*)
{
	playerState->UnregisterPlayerWithSession();
	playerState->SetIsInactive(true);
	GameState->RemovePlayerState(playerState);
	playerState->SetReplicates(false);
	playerState->SetOwner(nullptr);
	playerState->SetLifeSpan(InactivePlayerStateLifeSpan);
	InactivePlayerArray.AddUnique(playerState);
}

bool AGameMode::FindInactivePlayer(APlayerController* controller)
{
	APlayerState* const joining = controller->PlayerState;
	if (!joining || !joining->GetUniqueId().IsValid() || MustSpectate(controller))
	{
		return false;
	}
	const int32 index = InactivePlayerArray.IndexOfByPredicate([joining](const APlayerState* left)
		{ return IsValid(left) && left != joining && left->GetUniqueId() == joining->GetUniqueId(); });
	if (index == INDEX_NONE)
	{
		return false;
	}
	GiveBackPlayerState(controller, InactivePlayerArray[index]);
	return true;
}

void AGameMode::GiveBackPlayerState(APlayerController* controller, APlayerState* kept)
{
	APlayerState* const joining = controller->PlayerState;
	InactivePlayerArray.Remove(kept);
	controller->PlayerState = kept;
	kept->SetOwner(controller);
	kept->SetReplicates(true);
	kept->SetLifeSpan(0.f);
	OverridePlayerState(controller, joining);
	GameState->AddPlayerState(kept);

	// Marks the unneeded player state as inactive, because destroying an active one removes the player from the session.
	joining->SetIsInactive(true);
	joining->SetUniqueId(FUniqueNetIdRepl());
	joining->Destroy();
	kept->OnReactivated();
}

void AGameMode::OverridePlayerState(APlayerController* controller, APlayerState* oldPlayerState)
{
	controller->PlayerState->OverrideWith(oldPlayerState);
}
