#include "GameFramework/GameStateBase.h"

#include "Engine/World.h"
#include "EngineUtils.h"
#include "GameFramework/GameModeBase.h"
#include "GameFramework/PlayerState.h"
#include "GameFramework/WorldSettings.h"
#include "Net/Replication.h"
#include "TimerManager.h"

AGameStateBase::AGameStateBase(const FObjectInitializer& initializer) : Super(initializer)
{
	bReplicates = true;
	bAlwaysRelevant = true;
}

void AGameStateBase::PreInitializeComponents()
{
	Super::PreInitializeComponents();
	GetWorld()->SetGameState(this);
	// Adds the player states that were received before the game state.
	for (APlayerState* const playerState : TActorRange<APlayerState>(GetWorld()))
	{
		AddPlayerState(playerState);
	}
}

void AGameStateBase::PostInitializeComponents()
{
	Super::PostInitializeComponents();
	if (HasAuthority())
	{
		UpdateServerTimeSeconds();
		GetWorldTimerManager().SetTimer(TimerHandle_UpdateServerTimeSeconds, this, &AGameStateBase::UpdateServerTimeSeconds,
			ServerWorldTimeSecondsUpdateFrequency, true);
	}
}

const AGameModeBase* AGameStateBase::GetDefaultGameMode() const
{
	return GameModeClass ? GameModeClass.GetDefaultObject() : nullptr;
}

void AGameStateBase::OnRep_GameModeClass()
{
	ReceivedGameModeClass();
}

void AGameStateBase::AddPlayerState(APlayerState* playerState)
{
	if (!playerState->IsInactive())
	{
		PlayerArray.AddUnique(playerState);
	}
}

void AGameStateBase::RemovePlayerState(APlayerState* playerState)
{
	PlayerArray.Remove(playerState);
}

void AGameStateBase::HandleBeginPlay()
{
	bReplicatedHasBegunPlay = true;
	GetWorld()->GetWorldSettings()->NotifyBeginPlay();
	GetWorld()->GetWorldSettings()->NotifyMatchStarted();
}

void AGameStateBase::OnRep_ReplicatedHasBegunPlay()
{
	if (bReplicatedHasBegunPlay && !GetWorld()->HasBegunPlay())
	{
		HandleBeginPlay();
	}
}

bool AGameStateBase::HasMatchStarted() const
{
	return HasBegunPlay();
}

double AGameStateBase::GetServerWorldTimeSeconds() const
{
	const UWorld* const world = GetWorld();
	return world ? world->GetTimeSeconds() + ServerWorldTimeSecondsDelta.Get(0.) : ReplicatedWorldTimeSecondsDouble;
}

void AGameStateBase::UpdateServerTimeSeconds()
{
	ReplicatedWorldTimeSecondsDouble = GetWorld()->GetTimeSeconds();
}

void AGameStateBase::OnRep_ReplicatedWorldTimeSecondsDouble()
{
	// A single message may arrive late, so the difference is adjusted in small steps. Only large errors are corrected immediately.
	constexpr double LargeError = 1.;
	constexpr double Step = 0.1;
	const double difference = ReplicatedWorldTimeSecondsDouble - GetWorld()->GetTimeSeconds();
	const double known = ServerWorldTimeSecondsDelta.Get(difference);
	ServerWorldTimeSecondsDelta = FMath::Abs(difference - known) > LargeError ? difference : known + (difference - known) * Step;
}

void AGameStateBase::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AGameStateBase, GameModeClass);
	DOREPLIFETIME(AGameStateBase, bReplicatedHasBegunPlay);
	DOREPLIFETIME(AGameStateBase, ReplicatedWorldTimeSecondsDouble);
}
