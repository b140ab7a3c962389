#include "BuildGun/QPBuildGun.h"
#include "Character/QPCharacterMovementComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "Engine/World.h"
#include "Environment/Foliage/QPFoliagePickup.h"
#include "Equipment/QPEquipment.h"
#include "Equipment/QPResourceMiner.h"
#include "Equipment/QPResourceScanner.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "Player/QPPlayerState.h"
#include "Player/QPServerCall.h"
#include "PlayerKeys.h"
#include "Settings/QPFactorySettings.h"
#include "VarnholtLog.h"

// The server replicates the list mActiveEquipments. Clients equip what was added, and unequip what was removed.

TMulticastDelegate<void(AQPCharacterPlayer*, AQPEquipment*)> AQPCharacterPlayer::OnEquipmentEquipped;
TMulticastDelegate<void(AQPCharacterPlayer*, AQPEquipment*)> AQPCharacterPlayer::OnEquipmentUnequipped;
TMulticastDelegate<void(AQPCharacterPlayer*, IQPReplicationDependencyActorInterface*)>
	AQPCharacterPlayer::OnPersistentEquipmentActivated;
TMulticastDelegate<void(AQPCharacterPlayer*, AQPFoliagePickup*)> AQPCharacterPlayer::OnFoliagePickupSpawned;

UQPInventoryComponentEquipment* AQPCharacterPlayer::GetEquipmentSlot(EEquipmentSlot slot) const
{
	switch (slot)
	{
	case EEquipmentSlot::ES_ARMS:
		return mArmsEquipmentSlot;
	case EEquipmentSlot::ES_BACK:
		return mBackEquipmentSlot;
	case EEquipmentSlot::ES_LEGS:
		return mLegsEquipmentSlot;
	case EEquipmentSlot::ES_HEAD:
		return mHeadEquipmentSlot;
	case EEquipmentSlot::ES_BODY:
		return mBodyEquipmentSlot;
	default:
		return nullptr;
	}
}

AQPEquipment* AQPCharacterPlayer::GetEquipmentInSlot(EEquipmentSlot slot) const
{
	const UQPInventoryComponentEquipment* const inventory = GetEquipmentSlot(slot);
	return inventory ? inventory->GetEquipmentInInventory() : nullptr;
}

FInventoryItem AQPCharacterPlayer::GetActiveEquipmentItem(EEquipmentSlot slot) const
{
	const UQPInventoryComponentEquipment* const inventory = GetEquipmentSlot(slot);
	return inventory && inventory->IsValidIndex(inventory->GetActiveIndex())
			   ? inventory->GetStackFromIndex(inventory->GetActiveIndex()).Item
			   : FInventoryItem();
}

AQPEquipment* AQPCharacterPlayer::SpawnEquipment(TSubclassOf<AQPEquipment> equipmentClass, AActor* owner)
{
	FActorSpawnParameters parameters;
	parameters.Owner = owner;
	parameters.SpawnCollisionHandlingOverride = ESpawnActorCollisionHandlingMethod::AlwaysSpawn;
	AQPEquipment* const equipment = Cast<AQPEquipment>(GetWorld()->SpawnActor(equipmentClass, nullptr, nullptr, parameters));
	check(equipment);
	equipment->OnEquipmentSpawned(this);
	return equipment;
}

void AQPCharacterPlayer::EquipEquipment(AQPEquipment* equipment)
{
	if (!HasAuthority())
	{
		return;
	}
	if (!equipment)
	{
		UE_LOG(LogEquipment, Warning, TEXT("%s::EquipEquipment, failed cause equipment was nullpeter!"), *GetName());
		return;
	}
	if (mActiveEquipments.Contains(equipment))
	{
		UE_LOG(LogEquipment, Warning, TEXT("%s::EquipEquipment, equipment '%s' is already in the active list."), *GetName(),
			*equipment->GetName());
		return;
	}
	if (IsHeld(EQPBodyHold::Portal) ||
		(equipment->mEquipmentSlot == EEquipmentSlot::ES_ARMS && !GetQPMovementComponent()->HasFreeHands()))
	{
		// The equipment stays in its slot, and is equipped when the hands are free again.
		return;
	}
	mActiveEquipments.Add(equipment);
	equipment->Equip(this);
	UE_LOG(LogEquipment, Log, TEXT("%s::EquipEquipment, '%s' was equipped."), *GetName(), *equipment->GetName());
	OnEquipmentEquipped.Broadcast(this, equipment);
}

void AQPCharacterPlayer::UnequipEquipment(AQPEquipment* equipment)
{
	if (!HasAuthority())
	{
		return;
	}
	const bool wasActive = mActiveEquipments.Remove(equipment) > 0;
	if (!equipment)
	{
		UE_LOG(LogGame, Warning, TEXT("%s::UnequipEquipment, failed cause equipment was nullpeter!"), *GetName());
		return;
	}
	// While the player swims or travels in a tube, equipment for the hands is already unequipped.
	if (equipment->IsEquipped())
	{
		equipment->UnEquip();
	}
	if (wasActive)
	{
		UE_LOG(LogEquipment, Log, TEXT("%s::EquipEquipment, '%s' was unequipped."), *GetName(), *equipment->GetName());
		OnEquipmentUnequipped.Broadcast(this, equipment);
	}
}

void AQPCharacterPlayer::UnEquipAllEquipment()
{
	while (HasAuthority() && !mActiveEquipments.IsEmpty())
	{
		UnequipEquipment(mActiveEquipments.Last());
	}
}

void AQPCharacterPlayer::ReEquipExistingEquipment()
{
	const auto equip = [this](AQPEquipment* equipment)
	{
		if (equipment && !mActiveEquipments.Contains(equipment))
		{
			EquipEquipment(equipment);
		}
	};
	equip(mResourceScanner);
	for (UQPInventoryComponentEquipment* const slot :
		{mArmsEquipmentSlot, mBackEquipmentSlot, mLegsEquipmentSlot, mHeadEquipmentSlot, mBodyEquipmentSlot})
	{
		if (AQPEquipment* const equipment = slot->GetEquipmentInInventory())
		{
			equip(equipment);
		}
		else
		{
			slot->ActivateEquipment();
		}
	}
}

void AQPCharacterPlayer::OnRep_ActiveEquipments()
{
	for (AQPEquipment* const equipment : mClientActiveEquipments)
	{
		if (IsValid(equipment) && !mActiveEquipments.Contains(equipment) && equipment->IsEquipped())
		{
			equipment->UnEquip();
		}
	}
	for (AQPEquipment* const equipment : mActiveEquipments)
	{
		if (IsValid(equipment) && !equipment->IsEquipped())
		{
			equipment->Equip(this);
		}
	}
	mClientActiveEquipments = mActiveEquipments;
	mKeys->FollowWishForGun();
}

void AQPCharacterPlayer::OnActiveEquipmentChangedInSlot(EEquipmentSlot slot)
{
	mSlotsWithNewEquipment.AddUnique(slot);
}

void AQPCharacterPlayer::TellOfNewEquipment()
{
	for (const EEquipmentSlot slot : Exchange(mSlotsWithNewEquipment, {}))
	{
		mOnActiveEquipmentChangedInSlot.Broadcast(slot);
	}
}

// Requests that the client sends to the server

bool AQPCharacterPlayer::IsOwnEquipment(const AQPEquipment* equipment) const
{
	if (!IsValid(equipment))
	{
		return false;
	}
	const UQPInventoryComponentEquipment* const slot = GetEquipmentSlot(equipment->mEquipmentSlot);
	return equipment == mBuildGun || equipment == mResourceScanner || equipment == mResourceMiner ||
		   (slot && slot->FindSlotForSlottedInEquipment(equipment) != INDEX_NONE);
}

bool AQPCharacterPlayer::Server_EquipEquipment_Validate(AQPEquipment*)
{
	return true;
}

void AQPCharacterPlayer::Server_EquipEquipment_Implementation(AQPEquipment* equipment)
{
	const UQPInventoryComponentEquipment* const slot = equipment ? GetEquipmentSlot(equipment->mEquipmentSlot) : nullptr;
	// A slot can contain several items. Only the selected one may be equipped.
	const bool isItsTurn = !slot || equipment == mResourceScanner || slot->GetEquipmentInInventory() == equipment;
	if (IsOwnEquipment(equipment) && isItsTurn && IsAliveAndWell())
	{
		EquipEquipment(equipment);
	}
}

bool AQPCharacterPlayer::Server_UnequipEquipment_Validate(AQPEquipment*)
{
	return true;
}

void AQPCharacterPlayer::Server_UnequipEquipment_Implementation(AQPEquipment* equipment)
{
	if (IsOwnEquipment(equipment) && mActiveEquipments.Contains(equipment))
	{
		UnequipEquipment(equipment);
	}
}

void AQPCharacterPlayer::Server_SetOverrideEquipment_Implementation(AQPEquipment* equipment)
{
	if (!equipment)
	{
		UE_LOG(LogEquipment, Warning, TEXT("%s::SetOverrideEquipment, failed cause equipment was nullpeter!"), *GetName());
	}
	else if (!GetEquipmentSlot(equipment->mEquipmentSlot))
	{
		UE_LOG(LogEquipment, Warning, TEXT("%s::SetOverrideEquipment, '%s' does not have an equipment slot set!"), *GetName(),
			*equipment->GetName());
	}
	else if (mActiveEquipments.Contains(equipment))
	{
		// No warning, because players press the key again if they do not see the equipment yet on a slow connection.
		UE_LOG(LogEquipment, Log, TEXT("%s::SetOverrideEquipment, equipment '%s' is already in the active list."), *GetName(),
			*equipment->GetName());
	}
	else if (IsOwnEquipment(equipment) && IsAliveAndWell() && !IsInPortal() && GetQPMovementComponent()->HasFreeHands())
	{
		// The condition above also refuses players who have died, fallen into water, or entered a portal or tube since they sent the
		// request. Otherwise, the equipment would appear in their hands when they come out.
		GetEquipmentSlot(equipment->mEquipmentSlot)->SetOverrideEquipment(equipment);
	}
}

// Allowed for dead players. Otherwise, the override equipment would still be active after the player was revived.
QP_SERVER_CALL(AQPCharacterPlayer, Server_ClearOverrideEquipment).EvenDead();
void AQPCharacterPlayer::Server_ClearOverrideEquipment_Implementation(AQPEquipment* equipment)
{
	if (!equipment)
	{
		UE_LOG(LogEquipment, Warning, TEXT("%s::EquipEquipment, failed cause equipment was nullpeter!"), *GetName());
	}
	else if (!GetEquipmentSlot(equipment->mEquipmentSlot))
	{
		UE_LOG(LogEquipment, Warning, TEXT("%s::SetOverrideEquipment, '%s' does not have an equipment slot set!"), *GetName(),
			*equipment->GetName());
	}
	// On a slow connection, players press the key again before they see that their hands are free.
	else if (UQPInventoryComponentEquipment* const slot = GetEquipmentSlot(equipment->mEquipmentSlot);
			 IsOwnEquipment(equipment) && slot->GetEquipmentInInventory() != slot->GetEquipmentInSlot())
	{
		slot->SetOverrideEquipment(nullptr);
	}
}

// Equipment in the hands

void AQPCharacterPlayer::ToggleEquipment()
{
	if (!HasAuthority())
	{
		Server_ToggleEquipment();
	}
	else if (mArmsEquipmentSlot->GetActiveIndex() != INDEX_NONE)
	{
		mHolsteredEquipmentIndex = mArmsEquipmentSlot->GetActiveIndex();
		mArmsEquipmentSlot->SetActiveIndex(INDEX_NONE);
	}
	else if (mHolsteredEquipmentIndex != INDEX_NONE)
	{
		const int32 index = Exchange(mHolsteredEquipmentIndex, INDEX_NONE);
		if (mArmsEquipmentSlot->IsValidIndex(index))
		{
			mArmsEquipmentSlot->SetActiveIndex(index);
		}
	}
}

void AQPCharacterPlayer::Server_ToggleEquipment_Implementation()
{
	ToggleEquipment();
}

// The client calls this function when photo mode begins or ends. Allowed for dead players, because death ends photo mode.
QP_SERVER_CALL(AQPCharacterPlayer, Server_SetEquipmentHolstered).EvenDead();
void AQPCharacterPlayer::Server_SetEquipmentHolstered_Implementation(bool isHolstered)
{
	if (HasHolsteredEquipment() != isHolstered)
	{
		ToggleEquipment();
	}
}

bool AQPCharacterPlayer::HasHolsteredEquipment() const
{
	return mArmsEquipmentSlot->GetActiveIndex() == INDEX_NONE && mHolsteredEquipmentIndex != INDEX_NONE;
}

void AQPCharacterPlayer::DoCycleEquipment(int32 direction)
{
	if (GetCharacterMovement()->IsSwimming())
	{
		return;
	}
	HasHolsteredEquipment() ? ToggleEquipment() : mArmsEquipmentSlot->CycleEquipment(direction < 0 ? -1 : 1);
}

bool AQPCharacterPlayer::Server_CycleHandEquipmentPressed_Validate(int32)
{
	return true;
}

void AQPCharacterPlayer::Server_CycleHandEquipmentPressed_Implementation(int32 direction)
{
	DoCycleEquipment(direction);
}

// Equipment that every player always has, independent of the inventory

void AQPCharacterPlayer::SpawnPersistentEquipment()
{
	const UQPFactorySettings* const settings = UQPFactorySettings::Get();
	const auto spawn = [this]<typename T>(TObjectPtr<T>& equipment, TSubclassOf<T> type)
	{
		if (!equipment && type)
		{
			equipment = CastChecked<T>(SpawnEquipment(type.Get(), this));
		}
		else if (equipment && equipment->GetOwner() != this)
		{
			// Sets the owner again after a save was loaded, because saves do not store owners.
			equipment->SetOwner(this);
		}
	};
	spawn(mResourceScanner, settings->mResourceScannerClass);
	spawn(mResourceMiner, settings->mResourceMinerClass);
	spawn(mBuildGun, settings->mBuildGunClass);
	if (mFoliagePickupProxyClass && !mFoliagePickupProxy)
	{
		FActorSpawnParameters parameters;
		parameters.Owner = this;
		mFoliagePickupProxy = GetWorld()->SpawnActor<AQPFoliagePickup>(mFoliagePickupProxyClass.Get(), parameters);
	}
	RegisterPersistentEquipmentReplicationDependencies();
}

void AQPCharacterPlayer::DestroyPersistentEquipment()
{
	for (AActor* const own : TArray<AActor*>{mResourceScanner, mResourceMiner, mBuildGun, mFoliagePickupProxy})
	{
		if (IsValid(own))
		{
			own->Destroy();
		}
	}
}

void AQPCharacterPlayer::RegisterPersistentEquipmentReplicationDependencies()
{
	for (AQPEquipment* const equipment : TArray<AQPEquipment*>{mResourceScanner, mResourceMiner, mBuildGun})
	{
		if (HasAuthority() && equipment)
		{
			OnPersistentEquipmentActivated.Broadcast(this, equipment);
		}
	}
	if (HasAuthority() && mFoliagePickupProxy)
	{
		OnFoliagePickupSpawned.Broadcast(this, mFoliagePickupProxy);
	}
}

AQPResourceMiner* AQPCharacterPlayer::GetActiveResourceMiner() const
{
	if (AQPResourceMiner* const inHands = Cast<AQPResourceMiner>(GetEquipmentInSlot(EEquipmentSlot::ES_ARMS)))
	{
		return inHands;
	}
	for (int32 index = 0; index < mArmsEquipmentSlot->GetSizeLinear(); ++index)
	{
		if (AQPResourceMiner* const miner = Cast<AQPResourceMiner>(mArmsEquipmentSlot->GetStackEquipmentActorAtIdx(index)))
		{
			return miner;
		}
	}
	return mResourceMiner;
}

void AQPCharacterPlayer::TrySpawnInitialGear()
{
	AQPPlayerState* const player = GetControllingPlayerState();
	if (player && !player->HasReceiveInitialItems())
	{
		// Only the first player of a new game already has items here: the starting materials from AQPGameState::TryGiveStartingRecipes.
		const bool isFirst = !mInventory->IsEmpty();
		player->MarkAsReceivedInitialItems();
		SpawnInitialGear();
		if (!isFirst)
		{
			player->RememberArrival();
		}
	}
}

void AQPCharacterPlayer::AddDefaultInventoryItems()
{
	if (!HasAuthority())
	{
		return;
	}
	for (const auto& [itemClass, count] : UQPPlayerSettings::Get()->mStartingItems)
	{
		if (UClass* const item = itemClass.LoadSynchronous())
		{
			mInventory->AddStack(FInventoryStack(count, item));
		}
	}
}

void AQPCharacterPlayer::UpdateEquipmentVisibility()
{
	for (AQPEquipment* const equipment : mActiveEquipments)
	{
		if (IsValid(equipment) && equipment->IsEquipped())
		{
			equipment->SetEquipmentVisibility(ShouldShowEquipment(equipment));
		}
	}
}

bool AQPCharacterPlayer::ShouldShowEquipment_Implementation(const AQPEquipment* equipment) const
{
	// Hides the item at once if the player needs free hands, for example for swimming. The server unequips it later.
	const bool isInHands = equipment && equipment->mEquipmentSlot == EEquipmentSlot::ES_ARMS;
	return !IsHidden() && !IsRagdolled() && IsPlayerOnline() && (!isInHands || GetQPMovementComponent()->HasFreeHands());
}
