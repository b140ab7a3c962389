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
	if (!mCanBeRearrange || !mCanBeSorted)
	{
		return;
	}
	// Leaves out slots that have their own item class or size, because other items may not fit into them.
	TArray<int32> slots;
	for (int32 index = 0; index < mInventoryStacks.Num(); ++index)
	{
		if (!mAllowedItemDescriptors[index] && mArbitrarySlotSizes[index] == 0)
		{
			slots.Add(index);
		}
	}
	const TArray<FInventoryStack> before = mInventoryStacks;
	JoinStacks(slots);

	TArray<FInventoryStack> sorted;
	for (const int32 index : slots)
	{
		sorted.Add(mInventoryStacks[index]);
	}
	UQPInventoryLibrary::SortStacks(sorted);
	TArray<FInventoryStack> after = mInventoryStacks;
	for (int32 place = 0; place < slots.Num(); ++place)
	{
		after[slots[place]] = MoveTemp(sorted[place]);
	}
	ReplaceStacks(after);
	for (int32 index = 0; index < before.Num(); ++index)
	{
		if (!before[index].IsLike(after[index]))
		{
			OnSlotUpdatedDelegate.Broadcast(index);
		}
	}
}

void UQPInventoryComponent::JoinStacks(const TArray<int32>& slots)
{
	TMap<UClass*, int32> openSlots;
	for (const int32 index : slots)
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
