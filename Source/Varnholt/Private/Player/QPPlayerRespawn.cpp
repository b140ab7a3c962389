#include "Character/QPCharacterPlayer.h"
#include "Engine/World.h"
#include "Framework/QPGameState.h"
#include "GameFramework/GameModeBase.h"
#include "HAL/IConsoleManager.h"
#include "Items/QPInventoryComponentEquipment.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "TimerManager.h"
#include "WorldPartition/WorldPartition.h"
#include "WorldPartition/WorldPartitionStreamingSource.h"

/** Seconds. A host never says that it is done, and a client may forget to. */
constexpr float LongestGracePeriod = 15.f;
constexpr float SecondsUntilSeen = 0.1f;

static TAutoConsoleVariable<bool> DebugSkipWaitForLevelStreaming(
	TEXT("QPPlayerController.DebugSkipWaitForLevelStreamingForPlayerRespawn"), false,
	TEXT("When set to 1, the player controller will not wait for the level streaming to complete before initiating the respawn. "
		 "This will result in players falling through the ground or, more likely, taking fall damage."),
	ECVF_Cheat);
static TAutoConsoleVariable<float> DebugStallPlayerRespawn(TEXT("QPPlayerController.DebugStallPlayerRespawn"), 0.f,
	TEXT("When set to non-zero, the player respawn will be stalled by the provided amount of seconds"), ECVF_Cheat);

bool AQPPlayerController::ControlledCharacterIsAliveAndWell() const
{
	const AQPCharacterBase* const character = GetControlledCharacter();
	return character && character->IsAliveAndWell();
}

bool AQPPlayerController::NeedRespawn() const
{
	return !ControlledCharacterIsAliveAndWell() && !mIsRespawning;
}

void AQPPlayerController::Server_StartRespawn_Implementation()
{
	StartRespawn();
}

void AQPPlayerController::StartRespawn()
{
	if (!NeedRespawn())
	{
		return;
	}
	if (HasAuthority())
	{
		mIsRespawning = true;
		OnRep_IsRespawning();
		LeaveBody();
	}
	else
	{
		Server_StartRespawn();
	}
	if (IsLocalController())
	{
		OnStartRespawn(false);
	}
}

void AQPPlayerController::LeaveBody()
{
	AQPCharacterPlayer* const body = GetPawn<AQPCharacterPlayer>();
	AQPPlayerState* const player = GetPlayerState<AQPPlayerState>();
	if (body && player)
	{
		player->mInventoryToRespawnWith = body->SpawnDeathCrate(player->GetKeepInventoryMode(), body->GetInventory());
	}
	if (APawn* const pawn = GetPawn())
	{
		UnPossess();
		pawn->Destroy();
	}
}

void AQPPlayerController::Server_Respawn_Implementation()
{
	if (mIsRespawning)
	{
		AGameModeBase* const gameMode = GetWorld()->GetAuthGameMode();
		if (!gameMode->PlayerCanRestart(this))
		{
			return;
		}
		mRespawnFromDeath = true;
		gameMode->RestartPlayer(this);
	}
	else if (ControlledCharacterIsAliveAndWell())
	{
		return;
	}
	else
	{
		// The first body comes with the login.
		mIsRespawning = true;
		OnRep_IsRespawning();
	}
	GetWorldTimerManager().SetTimerForNextTick(this, &AQPPlayerController::Server_WaitForLevelStreaming);
}

bool AQPPlayerController::IsLevelStreamingComplete() const
{
	const UWorldPartition* const partition = GetWorld()->GetWorldPartition();
	TArray<FWorldPartitionStreamingSource> sources;
	return !partition || DebugSkipWaitForLevelStreaming.GetValueOnGameThread() || !GetStreamingSources(sources) ||
		   partition->IsStreamingCompleted(&sources);
}

void AQPPlayerController::Server_WaitForLevelStreaming()
{
	if (IsLevelStreamingComplete() && GetWorld()->HasBegunPlay())
	{
		Client_WaitForLevelStreaming();
	}
	else
	{
		GetWorldTimerManager().SetTimerForNextTick(this, &AQPPlayerController::Server_WaitForLevelStreaming);
	}
}

void AQPPlayerController::Client_WaitForLevelStreaming_Implementation()
{
	WaitForLevelStreaming();
}

void AQPPlayerController::WaitForLevelStreaming()
{
	const AQPGameState* const gameState = AQPGameState::Find(GetWorld());
	const float stall = DebugStallPlayerRespawn.GetValueOnGameThread();
	if (!IsLevelStreamingComplete() || !GetPawn() || !gameState || !gameState->AreClientSubsystemsValid())
	{
		GetWorldTimerManager().SetTimerForNextTick(this, &AQPPlayerController::WaitForLevelStreaming);
	}
	else if (stall > 0.f)
	{
		FTimerHandle timer;
		GetWorldTimerManager().SetTimer(timer, this, &AQPPlayerController::FinishRespawn, stall, false);
	}
	else
	{
		FinishRespawn();
	}
}

void AQPPlayerController::Server_FinishRespawn_Implementation()
{
	FinishRespawn();
}

void AQPPlayerController::FinishRespawn()
{
	if (!HasAuthority())
	{
		Server_FinishRespawn();
		OnFinishRespawn.Broadcast();
		return;
	}
	AQPCharacterPlayer* const character = Cast<AQPCharacterPlayer>(GetControlledCharacter());
	if (!mIsRespawning || !character)
	{
		return;
	}
	GiveBackInventory(character);
	mIsRespawning = false;
	OnRep_IsRespawning();
	OnFinishRespawn.Broadcast();
}

/** Into the slots where the stacks lay, as far as there are any. */
static void PutBack(UQPInventoryComponent* inventory, TArray<FInventoryStack>& stacks)
{
	for (int32 index = 0; index < FMath::Min(stacks.Num(), inventory->GetSizeLinear()); ++index)
	{
		if (stacks[index].HasItems())
		{
			inventory->AddStackToIndex(index, stacks[index]);
		}
	}
	stacks.Empty();
}

void AQPPlayerController::GiveBackInventory(AQPCharacterPlayer* character)
{
	AQPPlayerState* const player = GetPlayerState<AQPPlayerState>();
	if (!player)
	{
		return;
	}
	FInventoryToRespawnWith& kept = player->mInventoryToRespawnWith;
	OnRespawnWithInventory.Broadcast(kept);
	character->GetInventory()->SetSuppressOnItemAddedDelegate(true);
	PutBack(character->GetInventory(), kept.mInventoryStacks);
	character->GetInventory()->SetSuppressOnItemAddedDelegate(false);
	PutBack(character->GetUploadInventory(), kept.mCentralStoragePendingInventoryStacks);
	character->ForEachComponent<UQPInventoryComponentEquipment>(false,
		[&kept](UQPInventoryComponentEquipment* slot)
		{
			if (FArrayOfInventoryStacksHolder* const stacks = kept.mEquipmentPairs.Find(slot->GetEquipmentSlotEnum()))
			{
				PutBack(slot, stacks->mArrayOfInventoryStacks);
			}
		});
	kept = FInventoryToRespawnWith();
}

void AQPPlayerController::OnRep_IsRespawning()
{
	if (AQPCharacterPlayer* const character = Cast<AQPCharacterPlayer>(GetControlledCharacter()))
	{
		character->UpdateMovementModeOnRespawn(mIsRespawning);
		if (!mIsRespawning)
		{
			StartGracePeriod();
		}
	}
}

void AQPPlayerController::StartGracePeriod()
{
	if (HasAuthority())
	{
		mIsClientRespawnGracePeriodActive = true;
		GetWorldTimerManager().SetTimer(
			mGracePeriodTimer, this, &AQPPlayerController::OnClientGracePeriodElapsed, LongestGracePeriod, false);
	}
	else if (IsLocalController())
	{
		GetWorldTimerManager().SetTimer(
			mGracePeriodTimer, this, &AQPPlayerController::Server_ClientDoneRespawning, SecondsUntilSeen, false);
	}
}

void AQPPlayerController::Server_ClientDoneRespawning_Implementation()
{
	GetWorldTimerManager().ClearTimer(mGracePeriodTimer);
	OnClientGracePeriodElapsed();
}

void AQPPlayerController::TickRespawnInvulnerability(float deltaSeconds)
{
	if (!mIsClientRespawnGracePeriodActive)
	{
		mRespawnInvulnerabilityTime = FMath::Max(0.f, mRespawnInvulnerabilityTime - deltaSeconds);
	}
}
