#include "Inventory/QPInventoryComponentEquipment.h"

#include "Character/QPCharacterPlayer.h"
#include "Equipment/QPEquipment.h"
#include "Items/QPEquipmentDescriptor.h"
#include "Net/Replication.h"
#include "VarnholtLog.h"

UQPInventoryComponentEquipment::UQPInventoryComponentEquipment()
{
	mItemFilter.BindUObject(this, &UQPInventoryComponentEquipment::FilterEquipmentClasses);
	mCanBeSorted = false;
}

void UQPInventoryComponentEquipment::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(UQPInventoryComponentEquipment, mSlottedInEquipments);
	DOREPLIFETIME(UQPInventoryComponentEquipment, mEquipmentInventorySlot);
	DOREPLIFETIME(UQPInventoryComponentEquipment, mEquipmentInSlot);
	DOREPLIFETIME(UQPInventoryComponentEquipment, mOverrideEquipmentInSlot);
	DOREPLIFETIME(UQPInventoryComponentEquipment, mActiveEquipmentIndex);
}

void UQPInventoryComponentEquipment::BeginPlay()
{
	Super::BeginPlay();
	if (HasAuthority())
	{
		AdjustSlottedInEquipmentsSize();
	}
}

void UQPInventoryComponentEquipment::EndPlay(const EEndPlayReason::Type reason)
{
	for (int32 index = 0; HasAuthority() && index < mSlottedInEquipments.Num(); ++index)
	{
		AttemptRemoveEquipmentFromSlot(index);
	}
	Super::EndPlay(reason);
}

AQPCharacterPlayer* UQPInventoryComponentEquipment::GetOwningCharacter() const
{
	return GetOwner<AQPCharacterPlayer>();
}

bool UQPInventoryComponentEquipment::FilterEquipmentClasses(TSubclassOf<UObject> itemClass, int32 index) const
{
	const AQPEquipment* const equipment = UQPEquipmentDescriptor::GetEquipmentClass(itemClass.Get()).GetDefaultObject();
	return equipment && equipment->mEquipmentSlot == mEquipmentInventorySlot;
}

AQPEquipment* UQPInventoryComponentEquipment::GetStackEquipmentActorAtIdx(int32 index) const
{
	if (!IsValidIndex(index))
	{
		UE_LOG(LogInventory, Warning, TEXT("GetStackEquipmentActorAtIdx failed cause invalid index (%i) passed, component '%s'"),
			index, *GetFullName());
		return nullptr;
	}
	return mSlottedInEquipments.IsValidIndex(index) ? mSlottedInEquipments[index].Get() : nullptr;
}

int32 UQPInventoryComponentEquipment::FindSlotForSlottedInEquipment(const AQPEquipment* equipment) const
{
	return mSlottedInEquipments.IndexOfByKey(equipment);
}

bool UQPInventoryComponentEquipment::ContainsItemTypeAndHasEnoughSpaceForItem(const FInventoryItem& item) const
{
	return GetRelevantStackIndexes({item.ItemClass}, 10, true)
		.ContainsByPredicate([&](int32 index) { return GetStackFromIndex(index).NumItems < GetSlotSize(index, item.ItemClass); });
}

FDelegateHandle UQPInventoryComponentEquipment::BindOnActiveEquipmentChanged(const TDelegate<void(EEquipmentSlot)>& listener)
{
	return listener.IsBound() ? mOnActiveEquipmentChanged.Add(listener) : FDelegateHandle();
}

// Each slot with an item has an equipment actor.

void UQPInventoryComponentEquipment::AdjustSlottedInEquipmentsSize()
{
	for (int32 index = mSlottedInEquipments.Num() - 1; index >= GetSizeLinear(); --index)
	{
		AttemptRemoveEquipmentFromSlot(index);
	}
	mSlottedInEquipments.SetNum(GetSizeLinear());
}

bool UQPInventoryComponentEquipment::AttemptSpawnEquipmentForSlot(int32 index)
{
	const FInventoryItem& item = GetStackFromIndex(index).Item;
	const TSubclassOf<AQPEquipment> equipmentClass = UQPEquipmentDescriptor::GetEquipmentClass(item.ItemClass);
	AQPCharacterPlayer* const character = GetOwningCharacter();
	AdjustSlottedInEquipmentsSize();
	if (!equipmentClass || !character || IsValid(mSlottedInEquipments[index].Get()))
	{
		return false;
	}
	AQPEquipment* const equipment = character->SpawnEquipment(equipmentClass, character);
	mSlottedInEquipments[index] = equipment;
	if (item.HasState())
	{
		equipment->LoadFromItemState(item.GetItemState());
	}
	equipment->WasSlottedIn(character);
	return true;
}

bool UQPInventoryComponentEquipment::AttemptRemoveEquipmentFromSlot(int32 index)
{
	AQPEquipment* const equipment = mSlottedInEquipments.IsValidIndex(index) ? mSlottedInEquipments[index].Get() : nullptr;
	if (!equipment)
	{
		return false;
	}
	mSlottedInEquipments[index] = nullptr;
	equipment->WasRemovedFromSlot();
	equipment->Destroy();
	return true;
}

void UQPInventoryComponentEquipment::OnSlotChanged(int32 index, const FInventoryItem& before)
{
	Super::OnSlotChanged(index, before);
	if (!HasAuthority())
	{
		return;
	}
	const FInventoryItem item = IsValidIndex(index) ? GetStackFromIndex(index).Item : FInventoryItem();
	// Removes the old equipment actor, unless only the number of items has changed.
	if (item.ItemClass != before.ItemClass || !item.ItemState.Identical(&before.ItemState, 0))
	{
		if (index == mActiveEquipmentIndex)
		{
			SetActiveIndex(INDEX_NONE);
		}
		AttemptRemoveEquipmentFromSlot(index);
	}
	if (item.IsValid())
	{
		AttemptSpawnEquipmentForSlot(index);
	}
}

void UQPInventoryComponentEquipment::OnItemsAdded(int32 index, int32 num, UQPInventoryComponent* sourceInventory)
{
	Super::OnItemsAdded(index, num, nullptr);
	if (mActiveEquipmentIndex == INDEX_NONE)
	{
		SetActiveIndex(index);
	}
}

void UQPInventoryComponentEquipment::OnItemsRemoved(
	int32 index, int32 num, const FInventoryItem& item, UQPInventoryComponent* targetInventory)
{
	Super::OnItemsRemoved(index, num, item, nullptr);
}

void UQPInventoryComponentEquipment::OnRep_SlottedInEquipments()
{
	const int32 newSize = mSlottedInEquipments.Num();
	const int32 size = FMath::Max(newSize, mPreviousSlottedInEquipments.Num());
	mPreviousSlottedInEquipments.SetNum(size);
	for (int32 index = 0; index < size; ++index)
	{
		AQPEquipment* const previous = mPreviousSlottedInEquipments[index].Get();
		AQPEquipment* const present = index < newSize ? mSlottedInEquipments[index].Get() : nullptr;
		if (previous != present)
		{
			mPreviousSlottedInEquipments[index] = present;
			if (previous)
			{
				previous->WasRemovedFromSlot();
			}
			if (present)
			{
				present->WasSlottedIn(GetOwningCharacter());
			}
		}
	}
	mPreviousSlottedInEquipments.SetNum(newSize);
}

void UQPInventoryComponentEquipment::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	const bool hadActive = IsValid(mEquipmentInSlot.Get());
	Super::PostLoadGame_Implementation(saveVersion, gameVersion);
	AdjustSlottedInEquipmentsSize();
	for (int32 index = 0; index < mSlottedInEquipments.Num(); ++index)
	{
		AQPEquipment* const equipment = mSlottedInEquipments[index];
		if (!IsValid(equipment))
		{
			AttemptSpawnEquipmentForSlot(index);
		}
		else if (AQPCharacterPlayer* const character = GetOwningCharacter(); character && equipment->GetOwner() != character)
		{
			equipment->SetOwner(character);
		}
	}
	if (!IsValid(mEquipmentInSlot.Get()))
	{
		mEquipmentInSlot = hadActive && mSlottedInEquipments.IsValidIndex(mActiveEquipmentIndex)
							   ? mSlottedInEquipments[mActiveEquipmentIndex]
							   : nullptr;
	}
}

void UQPInventoryComponentEquipment::SetActiveIndex(int32 index)
{
	const int32 previous = mActiveEquipmentIndex;
	if (index == INDEX_NONE)
	{
		RemoveActiveEquipment();
		mActiveEquipmentIndex = INDEX_NONE;
	}
	else if (GetStackFromIndex(index).Item.IsValid() && index != previous)
	{
		RemoveActiveEquipment();
		mActiveEquipmentIndex = index;
		ActivateEquipment();
	}
	if (mActiveEquipmentIndex != previous)
	{
		mOnActiveEquipmentChanged.Broadcast(mEquipmentInventorySlot);
	}
}

void UQPInventoryComponentEquipment::ActivateEquipment()
{
	AQPCharacterPlayer* const character = GetOwningCharacter();
	if (!character || !HasAuthority() || IsValid(mEquipmentInSlot.Get()) ||
		!mSlottedInEquipments.IsValidIndex(mActiveEquipmentIndex))
	{
		return;
	}
	mEquipmentInSlot = mSlottedInEquipments[mActiveEquipmentIndex];
	if (!mEquipmentInSlot)
	{
		UE_LOG(LogEquipment, Warning, TEXT("%s::OnEquipmentAddedToSlot, slot %d does not have a slotted in equipment"),
			*GetName(), mActiveEquipmentIndex);
	}
	else if (!mOverrideEquipmentInSlot)
	{
		character->EquipEquipment(mEquipmentInSlot);
	}
}

void UQPInventoryComponentEquipment::RemoveActiveEquipment()
{
	AQPCharacterPlayer* const character = GetOwningCharacter();
	if (!character || !HasAuthority() || !mEquipmentInSlot)
	{
		return;
	}
	if (!mOverrideEquipmentInSlot)
	{
		character->UnequipEquipment(mEquipmentInSlot);
	}
	mEquipmentInSlot = nullptr;
	mActiveEquipmentIndex = INDEX_NONE;
}

void UQPInventoryComponentEquipment::CycleEquipment(int32 step)
{
	const int32 numSlots = GetSizeLinear();
	int32 index = mActiveEquipmentIndex;
	for (int32 tested = 0; tested < numSlots; ++tested)
	{
		index += step;
		index = index < 0 ? numSlots - 1 : index % numSlots;
		if (GetStackFromIndex(index).Item.IsValid())
		{
			SetActiveIndex(index);
			return;
		}
	}
}

void UQPInventoryComponentEquipment::SetActiveEquipment(AQPEquipment* equipment)
{
	check(equipment);
	const int32 slot = FindSlotForSlottedInEquipment(equipment);
	if (slot != INDEX_NONE)
	{
		SetActiveIndex(slot);
		if (mOverrideEquipmentInSlot)
		{
			SetOverrideEquipment(nullptr);
		}
		return;
	}
	check(equipment->mEquipmentSlot == mEquipmentInventorySlot);
	SetOverrideEquipment(equipment);
}

void UQPInventoryComponentEquipment::SetOverrideEquipment(AQPEquipment* equipment)
{
	AQPCharacterPlayer* const character = GetOwningCharacter();
	if (!IsValid(character))
	{
		UE_LOG(LogEquipment, Error, TEXT("%s::SetOverrideEquipment, inventory component must have an owning character."),
			*GetName());
		return;
	}
	if (equipment == mOverrideEquipmentInSlot)
	{
		UE_LOG(LogEquipment, Warning, TEXT("%s::SetOverrideEquipment, called twice with same equipment '%s'."), *GetName(),
			*GetFullNameSafe(equipment));
		return;
	}
	UE_LOG(LogEquipment, Log, TEXT("%s::SetOverrideEquipment, overriding '%s' with '%s'."), *GetName(),
		*GetFullNameSafe(mOverrideEquipmentInSlot), *GetFullNameSafe(equipment));
	if (AQPEquipment* const present = GetEquipmentInInventory())
	{
		character->UnequipEquipment(present);
	}
	mOverrideEquipmentInSlot = equipment;
	if (AQPEquipment* const next = GetEquipmentInInventory())
	{
		character->EquipEquipment(next);
	}
}

void UQPInventoryComponentEquipment::OnRep_ActiveEquipment()
{
	mOnActiveEquipmentChanged.Broadcast(mEquipmentInventorySlot);
}

void UQPInventoryComponentEquipment::OnRep_ActiveEquipmentIndex()
{
	mOnActiveEquipmentChanged.Broadcast(mEquipmentInventorySlot);
}
