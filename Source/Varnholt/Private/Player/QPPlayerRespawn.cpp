#include "Character/QPCharacterPlayer.h"
#include "Engine/World.h"
#include "Equipment/QPEquipment.h"
#include "Equipment/QPHealthComponent.h"
#include "Framework/QPGameState.h"
#include "GameFramework/GameModeBase.h"
#include "HAL/IConsoleManager.h"
#include "InputActionValue.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "Items/QPItemPickup_Spawnable.h"
#include "Map/QPMapManager.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Player/QPServerCall.h"
#include "Progression/QPStorySubsystem.h"
#include "Storage/QPCrate.h"
#include "TimerManager.h"
#include "VarnholtLog.h"
#include "WorldPartition/WorldPartition.h"
#include "WorldPartition/WorldPartitionStreamingSource.h"

/**
 * Maximum protection from damage after a respawn, in seconds. Ends earlier when the client reports that the player can see the
 * surroundings.
 */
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

void AQPPlayerController::Input_Respawn(const FInputActionValue& actionValue)
{
	if (actionValue.IsNonZero() && NeedRespawn())
	{
		StartRespawn();
	}
}

QP_SERVER_CALL(AQPPlayerController, Server_StartRespawn).EvenDead();
void AQPPlayerController::Server_StartRespawn_Implementation()
{
	// Another player may have revived this player since the client sent the request.
	if (NeedRespawn())
	{
		LeaveBody();
	}
}

/** Shows or hides the character and its equipment, only on this computer. */
static void ShowBody(AQPCharacterPlayer* body, bool show)
{
	body->SetActorHiddenInGame(!show);
	for (AQPEquipment* const equipment : body->GetActiveEquipments())
	{
		if (equipment && equipment->IsEquipped() != show)
		{
			show ? equipment->Equip(body) : equipment->UnEquip();
		}
	}
}

void AQPPlayerController::StartRespawn()
{
	const bool isTakenOutOfLife = HasAuthority() && !mIsRespawning && GetPawn<AQPCharacterPlayer>();
	if (!NeedRespawn() && !isTakenOutOfLife)
	{
		UE_LOG(LogGame, Log, TEXT("%s needs no new body."), *GetName());
		return;
	}
	HasAuthority() ? LeaveBody() : Server_StartRespawn();
	if (!IsLocalController())
	{
		// The player is remote, so this is the server. Respawns the player here, because the client does not call Server_Respawn.
		Server_Respawn();
		return;
	}
	if (AQPCharacterPlayer* const body = GetPawn<AQPCharacterPlayer>())
	{
		ShowBody(body, false);
	}
	SetMappingContextBound(mMappingContextDead, false, 0);
	OnStartRespawn(false);
	ResetDisabledInputGate();
}

void AQPPlayerController::LeaveBody()
{
	mIsRespawning = true;
	OnRep_IsRespawning();
	LeaveThings();
	if (APawn* const pawn = GetPawn())
	{
		UnPossess();
		pawn->Destroy();
	}
}

void AQPPlayerController::LeaveThings()
{
	AQPCharacterPlayer* const body = GetPawn<AQPCharacterPlayer>();
	AQPPlayerState* const player = GetPlayerState<AQPPlayerState>();
	if (body && player)
	{
		player->mInventoryToRespawnWith = body->SpawnDeathCrate(player->GetKeepInventoryMode(), body->GetInventory());
		body->UnEquipAllEquipment();
	}
}

void AQPPlayerController::PawnLeavingGame()
{
	// Removes the character if it is dead. A living character stays in the world until its player returns.
	PonderRemoveDeadPawn();
	UnPossess();
}

void AQPPlayerController::PonderRemoveDeadPawn()
{
	AQPCharacterPlayer* const body = GetPawn<AQPCharacterPlayer>();
	if (body && !body->IsAliveAndWell())
	{
		LeaveThings();
		body->LeaveBehind();
	}
}

QP_SERVER_CALL(AQPPlayerController, Server_Respawn).EvenDead();
void AQPPlayerController::Server_Respawn_Implementation()
{
	const bool isAlive = ControlledCharacterIsAliveAndWell();
	if (mIsRespawning && !isAlive)
	{
		AGameModeBase* const gameMode = GetWorld()->GetAuthGameMode();
		if (!gameMode->PlayerCanRestart(this))
		{
			return;
		}
		mRespawnFromDeath = !Exchange(mRespawnFromJoin, false);
		gameMode->RestartPlayer(this);
	}
	else if (!mIsRespawning)
	{
		if (isAlive)
		{
			return;
		}
		// The player has just joined. The login creates the character, so this function only waits until the level is loaded.
		mRespawnFromJoin = false;
		mIsRespawning = true;
		OnRep_IsRespawning();
	}
	WaitOneFrame(&AQPPlayerController::Server_WaitForLevelStreaming);
}

/** Calls the function in the next frame. Cancels a pending call, so that clients cannot queue many. */
void AQPPlayerController::WaitOneFrame(void (AQPPlayerController::*next)())
{
	GetWorldTimerManager().ClearTimer(mWaitTimer);
	mWaitTimer = GetWorldTimerManager().SetTimerForNextTick(this, next);
}

bool AQPPlayerController::IsLevelStreamingComplete() const
{
	const UWorldPartition* const partition = GetWorld()->GetWorldPartition();
	TArray<FWorldPartitionStreamingSource> sources;
	return !partition || DebugSkipWaitForLevelStreaming.GetValueOnGameThread() || !GetStreamingSources(sources) ||
		   partition->IsStreamingCompleted(&sources);
}

/** Runs on the server, but is not a remote call in spite of its name. */
void AQPPlayerController::Server_WaitForLevelStreaming()
{
	if (IsLevelStreamingComplete() && GetWorld()->HasBegunPlay())
	{
		Client_WaitForLevelStreaming();
	}
	else
	{
		WaitOneFrame(&AQPPlayerController::Server_WaitForLevelStreaming);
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
		WaitOneFrame(&AQPPlayerController::WaitForLevelStreaming);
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

QP_SERVER_CALL(AQPPlayerController, Server_FinishRespawn).EvenDead();
void AQPPlayerController::Server_FinishRespawn_Implementation()
{
	FinishRespawn();
}

void AQPPlayerController::FinishRespawn()
{
	if (!HasAuthority())
	{
		Server_FinishRespawn();
		// The respawn only finishes when the client has received all subsystems. So the client can request the map data now.
		AQPMapManager* const map = AQPMapManager::Get(GetWorld());
		if (map && map->StartSync())
		{
			Server_RequestMapMarkerData();
			Server_RequestFogOfWarData();
		}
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
	if (AQPStorySubsystem* const story = AQPStorySubsystem::Get(GetWorld()))
	{
		story->TellAgain(*this);
	}
}

/** Puts the stacks back into their former slots, or else into any free slot. Adds stacks that do not fit to out_left. */
static void PutBack(UQPInventoryComponent* inventory, const TArray<FInventoryStack>& stacks, TArray<FInventoryStack>& out_left)
{
	for (int32 index = 0; index < stacks.Num(); ++index)
	{
		FInventoryStack stack = stacks[index];
		if (stack.HasItems())
		{
			const bool isFree = inventory->IsValidIndex(index) && inventory->IsIndexEmpty(index);
			stack.NumItems -= isFree ? inventory->AddStackToIndex(index, stack) : inventory->AddStack(stack, true);
			if (stack.HasItems())
			{
				out_left.Add(stack);
			}
		}
	}
}

/** Puts the stacks back without reporting the items as newly found. */
static void PutBackQuietly(
	UQPInventoryComponent* inventory, const TArray<FInventoryStack>& stacks, TArray<FInventoryStack>& out_left)
{
	inventory->SetSuppressOnItemAddedDelegate(true);
	PutBack(inventory, stacks, out_left);
	inventory->SetSuppressOnItemAddedDelegate(false);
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
	TArray<FInventoryStack> left;
	PutBackQuietly(character->GetInventory(), kept.mInventoryStacks, left);
	PutBackQuietly(character->GetUploadInventory(), kept.mCentralStoragePendingInventoryStacks, left);
	character->ForEachComponent<UQPInventoryComponentEquipment>(false,
		[&kept, &left](UQPInventoryComponentEquipment* slot)
		{
			if (FArrayOfInventoryStacksHolder* const stacks = kept.mEquipmentPairs.Find(slot->GetEquipmentSlotEnum()))
			{
				PutBack(slot, stacks->mArrayOfInventoryStacks, left);
			}
		});
	kept = FInventoryToRespawnWith();
	if (!left.IsEmpty())
	{
		// Puts the remaining stacks into a crate, because the new inventory may have received other items meanwhile.
		AQPCrate* crate;
		AQPItemPickup_Spawnable::SpawnInventoryCrate(
			GetWorld(), left, character->GetActorLocation(), {character}, crate, EQPCrateType::CT_DeathCrate);
	}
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
		GetWorldTimerManager().SetTimer(mGracePeriodTimer, this, &AQPPlayerController::OnClientGracePeriodElapsed,
			IsLocalController() ? SecondsUntilSeen : LongestGracePeriod, false);
	}
	else if (IsLocalController())
	{
		GetWorldTimerManager().SetTimer(
			mGracePeriodTimer, this, &AQPPlayerController::Server_ClientDoneRespawning, SecondsUntilSeen, false);
	}
}

QP_SERVER_CALL(AQPPlayerController, Server_ClientDoneRespawning).EvenDead();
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

void AQPPlayerController::Suicide()
{
	if (!HasAuthority())
	{
		Server_Suicide();
	}
	else if (const AQPCharacterBase* const character = GetControlledCharacter())
	{
		const AQPCharacterPlayer* const body = Cast<AQPCharacterPlayer>(character);
		if (!body || !body->IsPlayingIntroSequence())
		{
			character->GetHealthComponent()->Kill();
		}
	}
}

// Limited because each death leads to a new character, whose memory is only freed by the next garbage collection.
QP_SERVER_CALL(AQPPlayerController, Server_Suicide).PerSecond(1);
void AQPPlayerController::Server_Suicide_Implementation()
{
	Suicide();
}

void AQPPlayerController::OnControlledCharacterDied(ACharacter* character)
{
	if (mIsPhotoMode)
	{
		EnablePhotoMode(false);
	}
	SetMappingContextBound(mMappingContextDead, true, ModePriority);
	Super::OnControlledCharacterDied(character);
}

void AQPPlayerController::OnControlledCharacterRevived(ACharacter* character)
{
	SetMappingContextBound(mMappingContextDead, false, 0);
	if (AQPCharacterPlayer* const body = Cast<AQPCharacterPlayer>(character); body && IsLocalController())
	{
		// Shows the character again. The player may have requested a respawn just before the revival, and this request hides the character.
		ShowBody(body, true);
		// Blueprints listen to this event to close the windows that they show to a dead player.
		OnFinishRespawn.Broadcast();
	}
	Super::OnControlledCharacterRevived(character);
}
