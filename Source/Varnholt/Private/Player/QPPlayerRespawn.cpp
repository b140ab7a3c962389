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
	if (!HasAuthority())
	{
		Server_StartRespawn();
		return;
	}
	if (!NeedRespawn())
	{
		return;
	}
	mIsRespawning = true;
	OnRep_IsRespawning();
	if (APawn* const body = GetPawn())
	{
		UnPossess();
		body->Destroy();
	}
	OnStartRespawn(false);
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
	}
}
