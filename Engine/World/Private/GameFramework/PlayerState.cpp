#include "GameFramework/PlayerState.h"

#include "Engine/World.h"
#include "GameFramework/GameStateBase.h"
#include "GameFramework/Pawn.h"
#include "GameFramework/PlayerController.h"
#include "Net/Replication.h"

APlayerState::APlayerState(const FObjectInitializer& initializer) : Super(initializer)
{
	bReplicates = true;
	bAlwaysRelevant = true;
	NetUpdateFrequency = 1.f;
}

void APlayerState::PostInitializeComponents()
{
	Super::PostInitializeComponents();
	// On a client, the player state may arrive before the game state. In this case, the game state adds it later.
	if (AGameStateBase* const gameState = GetWorld()->GetGameState())
	{
		gameState->AddPlayerState(this);
	}
}

void APlayerState::Destroyed()
{
	if (AGameStateBase* const gameState = GetWorld()->GetGameState())
	{
		gameState->RemovePlayerState(this);
	}
	if (!bIsInactive)
	{
		UnregisterPlayerWithSession();
	}
	Super::Destroyed();
}

void APlayerState::SetPlayerName(const FString& name)
{
	PlayerName = name;
	ForceNetUpdate();
}

void APlayerState::SetUniqueId(const FUniqueNetIdRepl& id)
{
	UniqueId = id;
}

AController* APlayerState::GetOwningController() const
{
	return Cast<AController>(GetOwner());
}

APlayerController* APlayerState::GetPlayerController() const
{
	return Cast<APlayerController>(GetOwner());
}

void APlayerState::ClientInitialize(AController* controller)
{
	SetOwner(controller);
}

void APlayerState::CopyProperties(APlayerState* playerState)
{
	playerState->SetPlayerName(PlayerName);
	playerState->SetPlayerId(PlayerId);
	playerState->SetUniqueId(UniqueId);
}

void APlayerState::OverrideWith(APlayerState* playerState)
{
	SetPlayerName(playerState->PlayerName);
	// This state may come from a saved game without an id. `playerState` was created at login and has one.
	SetPlayerId(playerState->PlayerId);
	SetUniqueId(playerState->UniqueId);
	SetIsInactive(playerState->bIsInactive);
}

void APlayerState::OnRep_bIsInactive()
{
	if (AGameStateBase* const gameState = GetWorld()->GetGameState())
	{
		gameState->RemovePlayerState(this);
		gameState->AddPlayerState(this);
	}
}

void APlayerState::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(APlayerState, PlayerName);
	DOREPLIFETIME(APlayerState, PlayerId);
	DOREPLIFETIME(APlayerState, UniqueId);
	DOREPLIFETIME(APlayerState, bIsABot);
	DOREPLIFETIME(APlayerState, bIsInactive);
}
