#include "Character/QPCharacterPlayer.h"
#include "Engine/World.h"
#include "Framework/QPGameState.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "Player/QPPlayerSettings.h"
#include "Player/QPPlayerState.h"
#include "Progression/QPUnlockSubsystem.h"
#include "Storage/QPCentralStorageSubsystem.h"

void AQPCharacterPlayer::SetUpInventories()
{
	const UQPPlayerSettings* const settings = UQPPlayerSettings::Get();
	mInventory->SetDefaultSize(settings->mDefaultPlayerInventorySlots);
	mInventory->OnItemAddedDelegate.AddDynamic(this, &AQPCharacterPlayer::OnItemAddedToInventory);
	mInventory->OnSlotUpdatedDelegate.AddDynamic(this, &AQPCharacterPlayer::OnInventorySlotUpdated);
	mInventory->mItemFilter.BindUObject(this, &AQPCharacterPlayer::FilterInventoryClasses);
	mArmsEquipmentSlot->SetDefaultSize(settings->mDefaultArmEquipmentSlots);
	OnInventorySlotsUnlocked(0);
	OnArmsSlotsUnlocked(0);

	AQPUnlockSubsystem* const unlocks = HasAuthority() ? AQPUnlockSubsystem::Get(GetWorld()) : nullptr;
	if (unlocks)
	{
		unlocks->mOnUnlockedMoreInventorySlots.AddDynamic(this, &AQPCharacterPlayer::OnInventorySlotsUnlocked);
		unlocks->mOnUnlockedMoreArmsSlots.AddDynamic(this, &AQPCharacterPlayer::OnArmsSlotsUnlocked);
		mUploadInventory->SetDefaultSize(unlocks->GetCentralStorageNumUploadSlots());
		unlocks->mOnCentralStorageUploadSlotsUnlocked.AddDynamic(this, &AQPCharacterPlayer::OnUploadSlotsUnlocked);
	}
}

int32 AQPCharacterPlayer::GetTotalPlayerInventorySlots() const
{
	const AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(GetWorld());
	return FMath::Max(UQPPlayerSettings::Get()->mDefaultPlayerInventorySlots, unlocks ? unlocks->GetNumTotalInventorySlots() : 0);
}

int32 AQPCharacterPlayer::GetTotalPlayerArmEquipmentSlots() const
{
	const AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(GetWorld());
	return FMath::Max(UQPPlayerSettings::Get()->mDefaultArmEquipmentSlots, unlocks ? unlocks->GetNumTotalArmEquipmentSlots() : 0);
}

// These functions never shrink an inventory, because players would lose slots.

void AQPCharacterPlayer::OnInventorySlotsUnlocked(int32)
{
	mInventory->Grow(GetTotalPlayerInventorySlots());
}

void AQPCharacterPlayer::OnArmsSlotsUnlocked(int32)
{
	mArmsEquipmentSlot->Grow(GetTotalPlayerArmEquipmentSlots());
}

void AQPCharacterPlayer::OnUploadSlotsUnlocked()
{
	if (const AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(GetWorld()))
	{
		mUploadInventory->Grow(unlocks->GetCentralStorageNumUploadSlots());
	}
}

bool AQPCharacterPlayer::FilterInventoryClasses(TSubclassOf<UObject> itemClass, int32) const
{
	const TSubclassOf<UQPItemDescriptor> item = itemClass.Get();
	return item && mAllowedResourceFormsInInventory.Contains(UQPItemDescriptor::GetForm(item));
}

FVector AQPCharacterPlayer::GetInventoryDropLocation() const
{
	constexpr double InFront = 100.;
	return GetActorLocation() + GetActorForwardVector() * InFront;
}

void AQPCharacterPlayer::OnItemAddedToInventory(TSubclassOf<UQPItemDescriptor> itemClass, int32, UQPInventoryComponent*)
{
	if (AQPGameState* const gameState = AQPGameState::Find(GetWorld()))
	{
		gameState->ItemPickedUp(itemClass);
	}
}

void AQPCharacterPlayer::OnInventorySlotUpdated(int32)
{
	UpdateShoppingList();
}

void AQPCharacterPlayer::OnCentralStorageItemAmountUpdated(TSubclassOf<UQPItemDescriptor>, int32)
{
	UpdateShoppingList();
}

void AQPCharacterPlayer::UpdateShoppingList()
{
	const AQPPlayerState* const player = GetPlayerState<AQPPlayerState>();
	if (UQPShoppingListComponent* const list = player ? player->GetShoppingListComponent() : nullptr)
	{
		list->UpdateShoppingList();
	}
}

void AQPCharacterPlayer::ConnectToCentralStorage()
{
	AQPGameState* const gameState = AQPGameState::Find(GetWorld());
	if (!HasAuthority() && gameState && !gameState->AreClientSubsystemsValid())
	{
		gameState->mOnClientSubsystemsValid.AddUObject(this, &AQPCharacterPlayer::AttemptToConnectCentralStorageDelegate);
		return;
	}
	AttemptToConnectCentralStorageDelegate();
}

void AQPCharacterPlayer::AttemptToConnectCentralStorageDelegate()
{
	if (AQPCentralStorageSubsystem* const store = AQPCentralStorageSubsystem::Get(GetWorld()))
	{
		store->mOnCentralStorageItemAmountUpdatedDelegate.AddUniqueDynamic(
			this, &AQPCharacterPlayer::OnCentralStorageItemAmountUpdated);
	}
}

// Upload to the central storage, one item at a time

bool AQPCharacterPlayer::IsUploadInventoryEmpty() const
{
	return mUploadInventory->IsEmpty();
}

bool AQPCharacterPlayer::IsUploadingToCentralStorage() const
{
	return mUploadTimer != AQPCentralStorageSubsystem::NotUploading;
}

float AQPCharacterPlayer::GetCentralStorageUploadProgress() const
{
	const AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(GetWorld());
	if (!unlocks)
	{
		return 0.f;
	}
	const float period = unlocks->GetCentralStorageTimeToUpload();
	return period > 0.f ? mUploadTimer / period : (mUploadTimer >= 0.f ? 1.f : 0.f);
}

void AQPCharacterPlayer::TickUploadTimer(float deltaSeconds)
{
	AQPCentralStorageSubsystem* const store = AQPCentralStorageSubsystem::Get(GetWorld());
	const float period = store ? store->GetCentralStorageTimeToUpload() : 0.f;
	if (store && store->TickUploadTimer(mUploadTimer, period, deltaSeconds, *mUploadInventory))
	{
		store->UploadNextItem(mUploadTimer, period, *mUploadInventory);
	}
}
