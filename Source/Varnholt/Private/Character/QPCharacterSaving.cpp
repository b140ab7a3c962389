#include "Character/QPCharacterMovementComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "Framework/QPGameState.h"
#include "GameFramework/CharacterMovementComponent.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "Player/QPPlayerState.h"
#include "PlayerFlight.h"
#include "PlayerTubes.h"
#include "Progression/QPUnlockSubsystem.h"
#include "Saving/QPSaveSystem.h"
#include "Saving/SaveCustomVersion.h"

bool AQPCharacterPlayer::ShouldSave_Implementation() const
{
	// Saves that are bundled with the game contain no players.
	if (IsCinematicControlled() || UQPSaveSystem::IsUsingBundledSaves())
	{
		return false;
	}
	// Not saved: players in the intro sequence, who see it again after loading, and dead bodies (GetTearOff).
	return !IsPlayingIntroSequence() && !GetTearOff();
}

void AQPCharacterPlayer::PreSaveGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	Super::PreSaveGame_Implementation(saveVersion, gameVersion);
	mFlight->Remember();
	mTubes->RememberTrip();
}

void AQPCharacterPlayer::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	Super::PostLoadGame_Implementation(saveVersion, gameVersion);
	// Limits the index, because a save file may contain any value.
	mLastSafeGroundPositionLoopHead =
		FMath::Clamp(mLastSafeGroundPositionLoopHead, 0, int32(UE_ARRAY_COUNT(mLastSafeGroundPositions)) - 1);
	if (!IsAliveAndWell())
	{
		LeaveDeadBodyOfSave();
		return;
	}
	if (saveVersion < FSaveCustomVersion::SlotsInUnlockSubsystem)
	{
		MigrateNumSavedSlots();
	}
	if (saveVersion < FSaveCustomVersion::PickedUpItemsInGameState)
	{
		CheckItemPickedUp();
	}
	// The saved times are no longer valid, because the world time starts again with each load.
	mPortalData.PortalEnterWorldTime = GetWorld()->GetTimeSeconds();
	mPortalData.PortalExitWorldTime = 0.f;
	// Turns the character upright, because it may have been saved as a ragdoll.
	SetActorRotation(FRotator(0, GetActorRotation().Yaw, 0));
	GetQPMovementComponent()->WaitInPipeHyper(mSavedTrip);
	if (GetCharacterMovement()->MovementMode == MOVE_None && !mIsCheatFlyingSaved)
	{
		// Without a movement mode, a character that was saved in midair would not fall.
		GetCharacterMovement()->SetDefaultMovementMode();
	}
	if (const AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(GetWorld()))
	{
		mUploadTimer = FMath::Min(mUploadTimer, unlocks->GetCentralStorageTimeToUpload());
	}
}

/** Destroys a dead character from a save. Items that its player does not keep go into a crate. */
void AQPCharacterPlayer::LeaveDeadBodyOfSave()
{
	AQPPlayerState* owner = nullptr;
	for (AQPPlayerState* const player : TActorRange<AQPPlayerState>(GetWorld()))
	{
		owner = player->GetOwnedPawn() == this ? player : owner;
	}
	const FInventoryToRespawnWith kept =
		SpawnDeathCrate(owner ? owner->GetKeepInventoryMode() : EPlayerKeepInventoryMode::Keep_Nothing, mInventory);
	if (owner)
	{
		owner->mInventoryToRespawnWith = kept;
	}
	// Usually, EndPlay destroys this equipment. It is not called here, because the loaded character has not begun to play.
	DestroyPersistentEquipment();
	Destroy();
}

void AQPCharacterPlayer::MigrateNumSavedSlots()
{
	if (AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(GetWorld()))
	{
		unlocks->SetTotalNumInventorySlots(mInventory->GetSizeLinear());
		unlocks->SetTotalNumArmEquipmentSlots(mArmsEquipmentSlot->GetSizeLinear());
	}
}

void AQPCharacterPlayer::CheckItemPickedUp()
{
	AQPGameState* const gameState = AQPGameState::Find(GetWorld());
	TArray<FInventoryStack> stacks;
	mInventory->GetInventoryStacks(stacks);
	for (const FInventoryStack& stack : stacks)
	{
		if (gameState && stack.HasItems())
		{
			gameState->ItemPickedUp(stack.Item.GetItemClass());
		}
	}
}

void AQPCharacterPlayer::FFlight::Remember()
{
	if (mPlayer.HasAuthority())
	{
		mPlayer.mIsCheatFlyingSaved = mPlayer.GetCharacterMovement()->bCheatFlying;
	}
}
