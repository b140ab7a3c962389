#include "Inventory/QPInventoryComponent.h"
#include "Inventory/QPInventoryLibrary.h"

bool UQPInventoryComponent::Server_SortInventory_Validate()
{
	return true;
}

void UQPInventoryComponent::Server_SortInventory_Implementation()
{
	SortInventory();
}

void UQPInventoryComponent::SortInventory()
{
	CheckHasSlots();
	if (!HasAuthority())
	{
		Server_SortInventory();
		return;
	}
	// Slots with rules of their own may not take what the order would give them.
	if (!mCanBeRearrange || mAnyAllowedItemSet || mAnyArbitrarySlotSizeSet)
	{
		return;
	}
	const TArray<FInventoryStack> before = mInventoryStacks;
	JoinStacks();
	UQPInventoryLibrary::SortStacks(mInventoryStacks);
	for (int32 index = 0; index < mInventoryStacks.Num(); ++index)
	{
		const FInventoryStack& after = mInventoryStacks[index];
		if (before[index].Item.ItemClass != after.Item.ItemClass || before[index].NumItems != after.NumItems)
		{
			UpdateRadioactivity(index, before[index].Item.ItemClass);
			UpdateRadioactivity(index, after.Item.ItemClass);
			OnSlotUpdatedDelegate.Broadcast(index);
		}
	}
	MarkInventoryContentsDirty();
}

void UQPInventoryComponent::JoinStacks()
{
	TMap<UClass*, int32> openSlots;
	for (int32 index = 0; index < mInventoryStacks.Num(); ++index)
	{
		const FInventoryStack& stack = mInventoryStacks[index];
		if (!stack.HasItems() || stack.Item.HasState())
		{
			continue;
		}
		UClass* const itemClass = stack.Item.ItemClass;
		const int32 stackSize = UQPItemDescriptor::GetStackSize(itemClass);
		if (const int32* const open = openSlots.Find(itemClass))
		{
			const int32 openSlot = *open;
			UQPInventoryLibrary::MoveInventoryItem(this, index, this, openSlot);
			if (mInventoryStacks[openSlot].NumItems < stackSize)
			{
				continue;
			}
			openSlots.Remove(itemClass);
		}
		if (stack.HasItems() && stack.NumItems < stackSize)
		{
			openSlots.Add(itemClass, index);
		}
	}
}
