#include "Async/Async.h"
#include "Environment/QPRadioactivitySubsystem.h"
#include "GameFramework/Actor.h"
#include "HAL/PlatformTLS.h"
#include "Inventory/QPInventoryComponent.h"
#include "VarnholtLog.h"

/**
 * While this object exists, only the current thread may change the slots of the inventory. Listeners that this thread calls may change
 * them, too.
 */
struct UQPInventoryComponent::FChange
{
	explicit FChange(UQPInventoryComponent& inventory)
		: ChangingThread(inventory.mChangingThread), OuterThread(ChangingThread.Load(EMemoryOrder::Relaxed))
	{
		const uint32 thread = FPlatformTLS::GetCurrentThreadId();
		checkf(OuterThread == 0 || OuterThread == thread, TEXT("Two threads change the inventory %s at once"),
			*inventory.GetFullName());
		ChangingThread.Store(thread, EMemoryOrder::Relaxed);
	}
	~FChange() { ChangingThread.Store(OuterThread, EMemoryOrder::Relaxed); }

	TAtomic<uint32>& ChangingThread;
	const uint32 OuterThread;
};

bool UQPInventoryComponent::IsKnownToBeFull(int32 index) const
{
	const FInventoryStack& stack = mInventoryStacks[index];
	const int32 size = mArbitrarySlotSizes[index] != 0 ? mArbitrarySlotSizes[index] : stack.Item.CachedStackSize;
	return size > 0 && stack.NumItems >= size;
}

int32 UQPInventoryComponent::GetFreeSpace(int32 index)
{
	FInventoryStack& stack = mInventoryStacks[index];
	return FMath::Max(GetSlotSizeForItem(index, nullptr, stack.Item) - stack.NumItems, 0);
}

void UQPInventoryComponent::PutInSlot(int32 index, const FInventoryItem& item, int32 num, UQPInventoryComponent* sourceInventory)
{
	const FChange change(*this);
	mInventoryStacks[index].Item = item;
	mInventoryStacks[index].NumItems = num;
	OnSlotChanged(index, FInventoryItem::NullInventoryItem);
	OnItemsAdded(index, num, sourceInventory);
}

void UQPInventoryComponent::AddToSlot(int32 index, int32 num, UQPInventoryComponent* sourceInventory)
{
	const FChange change(*this);
	mInventoryStacks[index].NumItems += num;
	OnSlotChanged(index, mInventoryStacks[index].Item);
	OnItemsAdded(index, num, sourceInventory);
}

void UQPInventoryComponent::TakeFromSlot(int32 index, int32 num, UQPInventoryComponent* targetInventory)
{
	const FChange change(*this);
	FInventoryStack& stack = mInventoryStacks[index];
	stack.NumItems -= num;
	const FInventoryItem item = stack.Item;
	if (stack.NumItems == 0)
	{
		stack.Item = FInventoryItem::NullInventoryItem;
	}
	OnSlotChanged(index, item);
	OnItemsRemoved(index, num, item, targetInventory);
}

bool UQPInventoryComponent::CanAdd(const TCHAR* action, const FInventoryStack& stack, int32 index) const
{
	CheckHasSlots();
	const TSubclassOf<UQPItemDescriptor> itemClass = stack.Item.GetItemClass();
	const auto getName = [index](const UObject* object)
	{ return index == INDEX_NONE ? object->GetName() : object->GetFullName(); };
	if (!HasAuthority())
	{
		UE_LOG(LogInventory, Warning, TEXT("%s failed cause %s doesn't have authority"), action, *getName(this));
	}
	else if (index != INDEX_NONE && !IsValidIndex(index))
	{
		UE_LOG(LogInventory, Warning, TEXT("%s failed cause invalid index (%i) passed, component '%s'"), action, index,
			*getName(this));
	}
	else if (!itemClass)
	{
		UE_LOG(LogInventory, Warning, TEXT("%s failed cause InventoryItemClass was null, num %i, component '%s'"), action,
			stack.NumItems, *getName(this));
	}
	else if (!IsItemAllowed(itemClass, index))
	{
		UE_LOG(LogInventory, Warning, TEXT("%s failed cause item '%s' is not allowed, component '%s'"), action,
			*getName(itemClass), *getName(this));
	}
	else if (stack.NumItems < 0)
	{
		UE_LOG(LogInventory, Warning, TEXT("%s failed cause NumItems was '%i' for item '%s', component '%s'"), action,
			stack.NumItems, *getName(itemClass), *getName(this));
	}
	else
	{
		return true;
	}
	return false;
}

int32 UQPInventoryComponent::AddStack(const FInventoryStack& stack, bool allowPartialAdd)
{
	if (!CanAdd(TEXT("Add"), stack, INDEX_NONE))
	{
		return 0;
	}
	const TSubclassOf<UQPItemDescriptor> itemClass = stack.Item.GetItemClass();
	// Copied, because listeners may change the passed stack if it belongs to this inventory.
	FInventoryItem item = stack.Item;
	const int32 requested = stack.NumItems;
	int32 remaining = requested;
	for (int32 index = 0; index < mInventoryStacks.Num() && remaining > 0 && !item.HasState(); ++index)
	{
		const FInventoryStack& present = mInventoryStacks[index];
		if (!IsKnownToBeFull(index) && present.HasItems() && present.Item.ItemClass == itemClass && !present.Item.HasState())
		{
			const int32 num = FMath::Min(remaining, GetFreeSpace(index));
			remaining -= num;
			AddToSlot(index, num, nullptr);
		}
	}
	for (int32 index = 0; index < mInventoryStacks.Num() && remaining > 0; ++index)
	{
		if (IsIndexEmpty_Unsafe(index) && IsItemAllowed(itemClass, index))
		{
			const int32 num = FMath::Min(remaining, GetSlotSizeForItem(index, itemClass, item));
			if (num > 0)
			{
				remaining -= num;
				PutInSlot(index, item, num, nullptr);
			}
		}
	}
	if (remaining > 0 && !allowPartialAdd)
	{
		UE_LOG(LogInventory, Warning,
			TEXT("Add failed cause there whas not enough space for %ix %s in component '%s'. There are %i left over items."),
			requested, *itemClass->GetName(), *GetName(), remaining);
	}
	return requested - remaining;
}

int32 UQPInventoryComponent::AddStackToIndex(
	int32 idx, const FInventoryStack& stack, bool allowPartialAdd, UQPInventoryComponent* sourceInventory)
{
	if (idx == INDEX_NONE || !CanAdd(TEXT("AddToIndex"), stack, idx))
	{
		return 0;
	}
	const TSubclassOf<UQPItemDescriptor> itemClass = stack.Item.GetItemClass();
	const FInventoryStack& present = mInventoryStacks[idx];
	if (!present.HasItems())
	{
		FInventoryItem item = stack.Item;
		const int32 size = GetSlotSizeForItem(idx, itemClass, item);
		if (size < 1 || (stack.NumItems > size && !allowPartialAdd))
		{
			UE_LOG(LogInventory, Warning,
				TEXT("AddToIndex failed to add (%s) cause not enough space at EMPTY index %i, component '%s', slotSize %i"),
				*itemClass->GetFullName(), idx, *GetFullName(), GetSlotSize(idx, itemClass));
			return 0;
		}
		const int32 num = FMath::Min(stack.NumItems, size);
		PutInSlot(idx, item, num, sourceInventory);
		return num;
	}

	if (present.Item.HasState())
	{
		UE_LOG(LogInventory, Warning,
			TEXT("AddToIndex failed cause item (%s) at index %i has a state and cannot stack, component '%s'"),
			*present.Item.ItemClass->GetFullName(), idx, *GetFullName());
		return 0;
	}
	if (stack.Item.HasState())
	{
		UE_LOG(LogInventory, Warning, TEXT("AddToIndex failed to stack item (%s) as it has a state, component '%s'"),
			*itemClass->GetFullName(), *GetFullName());
		return 0;
	}
	if (present.Item.ItemClass != itemClass)
	{
		UE_LOG(LogInventory, Warning, TEXT("AddToIndex failed cause item (%s) is not the same as (%s), index %i, component '%s'"),
			*itemClass->GetFullName(), *present.Item.ItemClass->GetFullName(), idx, *GetFullName());
		return 0;
	}
	const int32 space = GetFreeSpace(idx);
	if (stack.NumItems > space && !allowPartialAdd)
	{
		UE_LOG(LogInventory, Warning, TEXT("AddToIndex failed to add (%s) cause not enough space at index %i, component '%s'"),
			*itemClass->GetFullName(), idx, *GetFullName());
		return 0;
	}
	const int32 num = FMath::Min(stack.NumItems, space);
	AddToSlot(idx, num, sourceInventory);
	return num;
}

void UQPInventoryComponent::AddStacks(const TArray<FInventoryStack>& stacks)
{
	for (const FInventoryStack& stack : stacks)
	{
		AddStack(stack, false);
	}
}

int32 UQPInventoryComponent::AddSingleItemToEmptyIndex_Unsafe(int32 index, const FInventoryItem& item)
{
	if (!item.IsValid())
	{
		return 0;
	}
	PutInSlot(index, item, 1, nullptr);
	return 1;
}

void UQPInventoryComponent::Remove(TSubclassOf<UQPItemDescriptor> itemClass, int32 num)
{
	CheckHasSlots();
	if (!HasAuthority())
	{
		UE_LOG(LogInventory, Warning, TEXT("Remove failed cause %s doesn't have authority"), *GetName());
		return;
	}
	if (!itemClass)
	{
		UE_LOG(LogInventory, Warning, TEXT("Remove failed, cannot remove null from %s"), *GetName());
		return;
	}
	if (num < 0)
	{
		UE_LOG(LogInventory, Warning, TEXT("Remove failed cause num was negative (%i), component '%s'"), num, *GetName());
		return;
	}
	int32 remaining = num;
	for (int32 index = mInventoryStacks.Num() - 1; index >= 0 && remaining > 0; --index)
	{
		const FInventoryStack& stack = mInventoryStacks[index];
		if (stack.HasItems() && stack.Item.ItemClass == itemClass)
		{
			const int32 taken = FMath::Min(stack.NumItems, remaining);
			remaining -= taken;
			TakeFromSlot(index, taken, nullptr);
		}
	}
	if (remaining > 0)
	{
		UE_LOG(LogInventory, Warning, TEXT("Trying to remove more items (%i) than available (%i) from component '%s'. "), num,
			num - remaining, *GetName());
	}
}

void UQPInventoryComponent::RemoveFromIndex(int32 idx, int32 num, UQPInventoryComponent* targetInventory)
{
	CheckHasSlots();
	if (!HasAuthority())
	{
		UE_LOG(LogInventory, Warning, TEXT("RemoveFromIndex failed cause %s doesn't have authority"), *GetName());
	}
	else if (!IsValidIndex(idx))
	{
		UE_LOG(LogInventory, Warning, TEXT("RemoveFromIndex failed cause invalid index (%i) in component '%s'"), idx, *GetName());
	}
	else if (IsIndexEmpty_Unsafe(idx))
	{
		UE_LOG(LogInventory, Warning,
			TEXT("RemoveFromIndex failed, cannot remove %i item(s) from an already empty index (%i), component '%s'"), num, idx,
			*GetName());
	}
	else if (num < 0)
	{
		UE_LOG(LogInventory, Warning, TEXT("RemoveFromIndex failed cause num was negative (%i), index %i, component '%s'"), num,
			idx, *GetName());
	}
	else if (num > mInventoryStacks[idx].NumItems)
	{
		UE_LOG(LogInventory, Warning,
			TEXT("RemoveFromIndex failed cause trying to remove more items (%i) than available (%i) from index (%i) in component "
				 "'%s'"),
			num, mInventoryStacks[idx].NumItems, idx, *GetName());
	}
	else
	{
		TakeFromSlot(idx, num, targetInventory);
	}
}

void UQPInventoryComponent::RemoveAllFromIndex(int32 idx, UQPInventoryComponent* targetInventory)
{
	CheckHasSlots();
	if (!HasAuthority())
	{
		UE_LOG(LogInventory, Warning, TEXT("RemoveAllFromIndex failed cause %s doesn't have authority"), *GetName());
	}
	else if (!IsValidIndex(idx))
	{
		UE_LOG(
			LogInventory, Warning, TEXT("RemoveAllFromIndex failed cause invalid index (%i) in component '%s'"), idx, *GetName());
	}
	else if (IsIndexEmpty_Unsafe(idx))
	{
		UE_LOG(LogInventory, Warning,
			TEXT("RemoveAllFromIndex failed, cannot remove all from an already empty index (%i), component '%s'"), idx,
			*GetName());
	}
	else
	{
		TakeFromSlot(idx, mInventoryStacks[idx].NumItems, targetInventory);
	}
}

void UQPInventoryComponent::Empty()
{
	for (int32 index = 0; index < mInventoryStacks.Num(); ++index)
	{
		if (!IsIndexEmpty_Unsafe(index))
		{
			TakeFromSlot(index, mInventoryStacks[index].NumItems, nullptr);
		}
	}
}

int32 UQPInventoryComponent::FindSlotForSplit(const FInventoryStack& stack, int32 numItemsToMove)
{
	FInventoryItem item = stack.Item;
	for (int32 index = 0; index < mInventoryStacks.Num(); ++index)
	{
		if (IsIndexEmpty_Unsafe(index) && IsItemAllowed(item.ItemClass, index) &&
			GetSlotSizeForItem(index, item.ItemClass, item) > numItemsToMove)
		{
			return index;
		}
	}
	return INDEX_NONE;
}

bool UQPInventoryComponent::CanSplitStackAtIdx(int32 idx)
{
	CheckHasSlots();
	if (!IsValidIndex(idx))
	{
		UE_LOG(LogInventory, Warning, TEXT("CanSplitStackAtIdx failed cause invalid index (%i) passed, component '%s'"), idx,
			*GetName());
		return false;
	}
	const FInventoryStack& stack = mInventoryStacks[idx];
	return stack.HasItems() && stack.NumItems > 1 && FindSlotForSplit(stack, stack.NumItems - 1) != INDEX_NONE;
}

void UQPInventoryComponent::SplitStackAtIdx(int32 idx, int32 numItemsToMove)
{
	CheckHasSlots();
	if (!IsValidIndex(idx))
	{
		UE_LOG(LogInventory, Warning, TEXT("SplitStackAtIdx failed cause invalid index (%i) passed, component '%s'"), idx,
			*GetName());
		return;
	}
	if (numItemsToMove <= 0)
	{
		UE_LOG(LogInventory, Warning, TEXT("SplitStackAtIdx failed cause numItemsToMove was (%i), component '%s'"),
			numItemsToMove, *GetName());
		return;
	}
	const FInventoryStack& stack = mInventoryStacks[idx];
	const int32 target =
		stack.HasItems() && stack.NumItems > numItemsToMove ? FindSlotForSplit(stack, numItemsToMove) : INDEX_NONE;
	if (target != INDEX_NONE && HasAuthority())
	{
		const FInventoryStack moved(numItemsToMove, stack.Item.ItemClass);
		RemoveFromIndex(idx, numItemsToMove);
		AddStackToIndex(target, moved);
	}
}

bool UQPInventoryComponent::HasEnoughSpaceForStack(const FInventoryStack& stack)
{
	return HasEnoughSpaceForStacks({stack});
}

bool UQPInventoryComponent::HasEnoughSpaceForStacks(const TArray<FInventoryStack>& stacks)
{
	CheckHasSlots();
	const auto isRefused = [this](const FInventoryStack& stack) { return !IsItemAllowed(stack.Item.ItemClass, INDEX_NONE); };
	int32 firstWithRoom = 0;
	while (IsValidIndex(firstWithRoom) && IsKnownToBeFull(firstWithRoom))
	{
		++firstWithRoom;
	}
	if (!IsValidIndex(firstWithRoom) || stacks.ContainsByPredicate(isRefused))
	{
		return false;
	}

	// Checks each stack separately. Two stacks of the same item may be counted into the same free space.
	TArray<FInventoryStack, TInlineAllocator<8>> leftovers;
	for (const FInventoryStack& stack : stacks)
	{
		int32 space = 0;
		for (int32 index = firstWithRoom; index < mInventoryStacks.Num() && space < stack.NumItems && !stack.Item.HasState();
			 ++index)
		{
			const FInventoryStack& present = mInventoryStacks[index];
			const bool canJoin = !IsKnownToBeFull(index) && present.HasItems() &&
								 present.Item.ItemClass == stack.Item.ItemClass && !present.Item.HasState();
			space += canJoin ? GetFreeSpace(index) : 0;
		}
		if (space < stack.NumItems)
		{
			leftovers.Add(stack);
		}
	}
	for (int32 index = firstWithRoom; index < mInventoryStacks.Num() && !leftovers.IsEmpty(); ++index)
	{
		const int32 first = !IsIndexEmpty_Unsafe(index) ? INDEX_NONE
														: leftovers.IndexOfByPredicate([&](const FInventoryStack& stack)
															  { return IsItemAllowed(stack.Item.ItemClass, index); });
		if (first != INDEX_NONE)
		{
			FInventoryStack& leftover = leftovers[first];
			leftover.NumItems -= FMath::Max(GetSlotSizeForItem(index, leftover.Item.ItemClass, leftover.Item), 0);
			if (leftover.NumItems < 1)
			{
				leftovers.RemoveAt(first);
			}
		}
	}
	return leftovers.IsEmpty();
}

void UQPInventoryComponent::SetStateOnIndex(int32 index, const FQPDynamicStruct& state)
{
	check(HasAuthority());
	check(IsValidIndex(index));
	FInventoryStack& stack = mInventoryStacks[index];
	check(stack.HasItems());
	stack.Item.SetItemState(state);
	mNativeSlotChangedDelegate.Broadcast(index);
	MarkInventoryContentsDirty();
}

void UQPInventoryComponent::ForgetItemStates()
{
	for (int32 index = 0; index < mInventoryStacks.Num(); ++index)
	{
		if (mInventoryStacks[index].HasItems() && mInventoryStacks[index].Item.HasState())
		{
			SetStateOnIndex(index, {});
		}
	}
}

void UQPInventoryComponent::MarkInventoryContentsDirty()
{
	static const FName stacks(TEXT("mInventoryStacks"));
	mPropertyReplicator.MarkPropertyDirty(stacks);
}

/** Broadcasts `event` and OnSlotUpdatedDelegate later on the game thread, unless the inventory is destroyed before that. */
template <typename EventType>
static void QueueItemEvent(UQPInventoryComponent* inventory, EventType UQPInventoryComponent::*event,
	TSubclassOf<UQPItemDescriptor> itemClass, int32 num, UQPInventoryComponent* other, int32 slot)
{
	if ((inventory->*event).IsBound() || inventory->OnSlotUpdatedDelegate.IsBound())
	{
		AsyncTask(ENamedThreads::GameThread,
			[=, inventory = TWeakObjectPtr<UQPInventoryComponent>(inventory),
				other = TWeakObjectPtr<UQPInventoryComponent>(other), itemClass = TWeakObjectPtr<UClass>(itemClass.Get())]
			{
				if (UQPInventoryComponent* const present = inventory.Get())
				{
					(present->*event).Broadcast(itemClass.Get(), num, other.Get());
					present->OnSlotUpdatedDelegate.Broadcast(slot);
				}
			});
	}
}

void UQPInventoryComponent::OnItemsAdded(int32 index, int32 num, UQPInventoryComponent* sourceInventory)
{
	const TSubclassOf<UQPItemDescriptor> itemClass = mInventoryStacks[index].Item.GetItemClass();
	check(itemClass);
	if (!mSuppressOnItemAddedDelegate)
	{
		QueueItemEvent(this, &UQPInventoryComponent::OnItemAddedDelegate, itemClass, num, sourceInventory, index);
	}
	mNativeItemAddedDelegate.ExecuteIfBound(itemClass, num, sourceInventory);
}

void UQPInventoryComponent::OnItemsRemoved(
	int32 index, int32 num, const FInventoryItem& item, UQPInventoryComponent* targetInventory)
{
	const TSubclassOf<UQPItemDescriptor> itemClass = item.GetItemClass();
	check(itemClass);
	if (!mSuppressOnItemRemovedDelegate)
	{
		QueueItemEvent(this, &UQPInventoryComponent::OnItemRemovedDelegate, itemClass, num, targetInventory, index);
	}
	mNativeItemRemovedDelegate.ExecuteIfBound(itemClass, num, targetInventory);
}

void UQPInventoryComponent::OnSlotChanged(int32 index, const FInventoryItem& before)
{
	UpdateRadioactivity(index, before.ItemClass);
	mNativeSlotChangedDelegate.Broadcast(index);
	MarkInventoryContentsDirty();
}

void UQPInventoryComponent::UpdateRadioactivity(int32 index, TSubclassOf<UQPItemDescriptor> before)
{
	const FInventoryStack* const stack = IsValidIndex(index) ? &mInventoryStacks[index] : nullptr;
	const bool isRadioactive = stack && stack->HasItems() && UQPItemDescriptor::IsRadioactive(stack->Item.ItemClass);
	if (!isRadioactive && !UQPItemDescriptor::IsRadioactive(before))
	{
		return;
	}
	if (AQPRadioactivitySubsystem* const radioactivity = AQPRadioactivitySubsystem::Get(GetWorld()))
	{
		if (isRadioactive)
		{
			radioactivity->SetEmitter_Threadsafe(
				this, GetOwner()->GetRootComponent(), FVector::ZeroVector, stack->Item.GetItemClass(), stack->NumItems, index);
		}
		else
		{
			radioactivity->RemoveEmitter_Threadsafe(this, index);
		}
	}
}
