#include "Character/QPCharacterMovementComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "PlayerFlight.h"
#include "PlayerTubes.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "Framework/QPGameState.h"
#include "GameFramework/CharacterMovementComponent.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "Player/QPPlayerState.h"
#include "Progression/QPUnlockSubsystem.h"
#include "Saving/QPSaveSystem.h"
#include "Saving/SaveCustomVersion.h"

bool AQPCharacterPlayer::ShouldSave_Implementation() const
{
	// What others begin their games with has no players.
	if (IsCinematicControlled() || UQPSaveSystem::IsUsingBundledSaves())
	{
		return false;
	}
	// Who is still on the way down lands again. What a dead player left behind is empty: its things are with the player, or in a crate.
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
	// Files may say anything.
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
	// The world's clock has begun anew.
	mPortalData.PortalEnterWorldTime = GetWorld()->GetTimeSeconds();
	mPortalData.PortalExitWorldTime = 0.f;
	// A ragdoll may have been saved.
	SetActorRotation(FRotator(0, GetActorRotation().Yaw, 0));
	GetQPMovementComponent()->WaitInPipeHyper(mSavedTrip);
	if (GetCharacterMovement()->MovementMode == MOVE_None && !mIsCheatFlyingSaved)
	{
		// Or somebody in the middle of a jump
		GetCharacterMovement()->SetDefaultMovementMode();
	}
	if (const AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(GetWorld()))
	{
		mUploadTimer = FMath::Min(mUploadTimer, unlocks->GetCentralStorageTimeToUpload());
	}
	if (!mCachedPlayerCustomizationData.HelmetCustomizationDesc)
	{
		SetupDefaultPlayerCustomizationData();
	}
}

/** Its player gets a new one. What lay with it is kept for the player, or lies in a crate. */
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
	// It has not begun to play, so nothing ends with it.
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
