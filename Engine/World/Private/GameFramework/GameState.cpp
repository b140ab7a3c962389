#include "GameFramework/GameState.h"

#include "Engine/World.h"
#include "GameFramework/GameMode.h"
#include "GameFramework/WorldSettings.h"
#include "Net/Replication.h"

AGameState::AGameState(const FObjectInitializer& initializer) : Super(initializer)
{
	MatchState = MatchState::EnteringMap;
}

void AGameState::SetMatchState(FName state)
{
	if (HasAuthority())
	{
		MatchState = state;
		OnRep_MatchState();
	}
}

void AGameState::OnRep_MatchState()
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

bool AGameState::IsMatchInProgress() const
{
	return MatchState == MatchState::InProgress;
}

bool AGameState::HasMatchStarted() const
{
	return MatchState != MatchState::EnteringMap && MatchState != MatchState::WaitingToStart;
}

void AGameState::HandleBeginPlay()
{
	bReplicatedHasBegunPlay = true;
	GetWorld()->GetWorldSettings()->NotifyBeginPlay();
}

void AGameState::HandleMatchHasStarted()
{
	if (!HasAuthority())
	{
		GetWorld()->GetWorldSettings()->NotifyMatchStarted();
	}
}

void AGameState::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AGameState, MatchState);
}
