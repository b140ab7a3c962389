#include "Inventory/QPInventoryComponent.h"

#include "VarnholtLog.h"

UQPInventoryComponent::UQPInventoryComponent()
{
	SetIsReplicatedByDefault(true);
}

void UQPInventoryComponent::BeginPlay()
{
	Super::BeginPlay();
	if (mInventoryStacks.IsEmpty())
	{
		mInventoryStacks.SetNum(mDefaultInventorySize);
	}
	FitSlotRules();
	// The inventory may already contain radioactive items, for example because it was placed in the map. Reports their radiation.
	for (int32 index = 0; HasAuthority() && index < mInventoryStacks.Num(); ++index)
	{
		UpdateRadioactivity(index, nullptr);
	}
}

void UQPInventoryComponent::PostLoad()
{
	Super::PostLoad();
	if (HasAnyFlags(RF_ClassDefaultObject | RF_ArchetypeObject))
	{
		ResizeInventoryDelegate.Clear();
		OnItemAddedDelegate.Clear();
		OnItemRemovedDelegate.Clear();
		OnSlotUpdatedDelegate.Clear();
	}
}

void UQPInventoryComponent::FitSlotRules()
{
	mArbitrarySlotSizes.SetNumZeroed(mInventoryStacks.Num());
	mAllowedItemDescriptors.SetNum(mInventoryStacks.Num());
}

void UQPInventoryComponent::UpdateRuleFlags()
{
	mAnyArbitrarySlotSizeSet |= mArbitrarySlotSizes.ContainsByPredicate([](int32 size) { return size != 0; });
	mAnyAllowedItemSet |= mAllowedItemDescriptors.ContainsByPredicate([](const auto& itemClass) { return itemClass != nullptr; });
	mPropertyReplicator.InvalidateRelevantPropertiesCache();
}

void UQPInventoryComponent::SetNumSlots(int32 num)
{
	TArray<FInventoryStack> dropped;
	for (int32 index = num; index < mInventoryStacks.Num(); ++index)
	{
		dropped.Add(MoveTemp(mInventoryStacks[index]));
	}
	mInventoryStacks.SetNum(num);
	FitSlotRules();
	for (int32 index = 0; index < dropped.Num(); ++index)
	{
		if (dropped[index].HasItems())
		{
			OnSlotChanged(num + index, dropped[index].Item);
		}
	}
}

void UQPInventoryComponent::ReplaceStacks(const TArray<FInventoryStack>& stacks)
{
	const TArray<FInventoryStack> before = Exchange(mInventoryStacks, stacks);
	FitSlotRules();
	const FInventoryStack none;
	for (int32 index = 0; index < FMath::Max(before.Num(), stacks.Num()); ++index)
	{
		const FInventoryStack& previous = before.IsValidIndex(index) ? before[index] : none;
		if (!previous.IsLike(stacks.IsValidIndex(index) ? stacks[index] : none))
		{
			OnSlotChanged(index, previous.Item);
		}
	}
}

void UQPInventoryComponent::SetDefaultSize(int32 size)
{
	mDefaultInventorySize = size;
	// In an old save, mAdjustedSizeDiff may be too low. In a damaged one, it can be any number.
	constexpr int32 MostExtraSlots = 10000;
	SetNumSlots(FMath::Max(size + FMath::Min(mAdjustedSizeDiff, MostExtraSlots), 1));
}

void UQPInventoryComponent::Resize(int32 newSize)
{
	checkf(newSize > 0, TEXT("%s::Resize failed, size must be more than 0 %d"), *GetName(), newSize);
	const int32 oldSize = mInventoryStacks.Num();
	mAdjustedSizeDiff = newSize - mDefaultInventorySize;
	SetNumSlots(newSize);
	ResizeInventoryDelegate.Broadcast(oldSize, newSize);
	MarkInventoryContentsDirty();
}

void UQPInventoryComponent::Grow(int32 size)
{
	if (size > GetSizeLinear())
	{
		Resize(size);
	}
}

void UQPInventoryComponent::AddArbitrarySlotSize(int32 index, int32 arbitrarySlotSize)
{
	if (!IsValidIndex(index))
	{
		UE_LOG(LogInventory, Warning, TEXT("AddArbitrarySlotSize failed cause invalid index (%i) in component '%s'"), index,
			*GetName());
		return;
	}
	if (arbitrarySlotSize < 0)
	{
		UE_LOG(LogInventory, Warning,
			TEXT("AddArbitrarySlotSize failed cause invalid invalid slot size %d in slot (%i) in component '%s'"),
			arbitrarySlotSize, index, *GetName());
		return;
	}
	mArbitrarySlotSizes[index] = arbitrarySlotSize;
	mPropertyReplicator.MarkPropertyDirty(TEXT("mArbitrarySlotSizes"));
	UpdateRuleFlags();
}

void UQPInventoryComponent::RemoveArbitrarySlotSize(int32 index)
{
	if (!IsValidIndex(index))
	{
		UE_LOG(LogInventory, Warning, TEXT("RemoveArbitrarySlotSize failed cause invalid index (%i) in component '%s'"), index,
			*GetName());
		return;
	}
	mArbitrarySlotSizes[index] = 0;
	mPropertyReplicator.MarkPropertyDirty(TEXT("mArbitrarySlotSizes"));
	UpdateRuleFlags();
}

void UQPInventoryComponent::SetAllowedItemOnIndex(int32 idx, TSubclassOf<UQPItemDescriptor> allowedItemClass)
{
	if (!IsValidIndex(idx))
	{
		UE_LOG(LogInventory, Warning, TEXT("SetAllowedItemOnIndex failed cause invalid index (%i) passed, component '%s'"), idx,
			*GetName());
		return;
	}
	mAllowedItemDescriptors[idx] = allowedItemClass;
	mPropertyReplicator.MarkPropertyDirty(TEXT("mAllowedItemDescriptors"));
	UpdateRuleFlags();
	OnSlotUpdatedDelegate.Broadcast(idx);
}

TSubclassOf<UQPItemDescriptor> UQPInventoryComponent::GetAllowedItemOnIndex(int32 idx) const
{
	if (!IsValidIndex(idx))
	{
		UE_LOG(LogInventory, Warning, TEXT("GetAllowedItemOnIndex failed cause invalid index (%i) passed, component '%s'"), idx,
			*GetName());
		return nullptr;
	}
	return mAllowedItemDescriptors[idx];
}

bool UQPInventoryComponent::IsItemAllowed(TSubclassOf<UQPItemDescriptor> itemClass, int32 idx) const
{
	if (mLocked)
	{
		UE_LOG(LogInventory, Warning, TEXT("Item not allowed because IsLocked was true, component '%s'"), *GetName());
		return false;
	}
	if (!itemClass || (mItemFilter.IsBound() && !mItemFilter.Execute(itemClass.Get(), idx)) ||
		(mFormFilter.IsBound() && !mFormFilter.Execute(itemClass, idx)))
	{
		return false;
	}
	const TSubclassOf<UQPItemDescriptor> allowed = idx == INDEX_NONE ? nullptr : mAllowedItemDescriptors[idx];
	return !allowed || allowed == itemClass;
}

int32 UQPInventoryComponent::GetSlotSize(int32 index, TSubclassOf<UQPItemDescriptor> itemDesc) const
{
	if (!IsValidIndex(index))
	{
		UE_LOG(LogInventory, Warning, TEXT("GetSlotSize failed cause invalid index (%i) in component '%s'"), index, *GetName());
		return 0;
	}
	if (mArbitrarySlotSizes[index] != 0)
	{
		return mArbitrarySlotSizes[index];
	}
	const TSubclassOf<UQPItemDescriptor> itemClass = itemDesc ? itemDesc : mInventoryStacks[index].Item.GetItemClass();
	if (!itemClass)
	{
		UE_LOG(LogInventory, Warning,
			TEXT("Can't find a slot size! No arbitrary, no item in the slot and no itemDescriptor passed for %s!"), *GetName());
		return 0;
	}
	return UQPItemDescriptor::GetStackSize(itemClass);
}

int32 UQPInventoryComponent::GetSlotSizeForItem(int32 index, TSubclassOf<UQPItemDescriptor> itemDesc, FInventoryItem& item) const
{
	if (!IsValidIndex(index))
	{
		UE_LOG(LogInventory, Warning, TEXT("GetSlotSizeForItem failed cause invalid index (%i) in component '%s'"), index,
			*GetName());
		return 0;
	}
	if (mArbitrarySlotSizes[index] != 0)
	{
		return mArbitrarySlotSizes[index];
	}
	if (item.CachedStackSize == 0 || item.CachedStackSize == INDEX_NONE)
	{
		const TSubclassOf<UQPItemDescriptor> itemClass = itemDesc ? itemDesc : mInventoryStacks[index].Item.GetItemClass();
		item.CachedStackSize = itemClass ? UQPItemDescriptor::GetStackSize(itemClass) : item.CachedStackSize;
	}
	return item.CachedStackSize;
}

void UQPInventoryComponent::SetCanBeRearranged(bool canBeRearranged)
{
	mCanBeRearrange = canBeRearranged;
	mPropertyReplicator.MarkPropertyDirty(TEXT("mCanBeRearrange"));
}

void UQPInventoryComponent::CopyFromOtherComponent(const UQPInventoryComponent* other)
{
	mAdjustedSizeDiff = other->mAdjustedSizeDiff;
	mArbitrarySlotSizes = other->mArbitrarySlotSizes;
	mAllowedItemDescriptors = other->mAllowedItemDescriptors;
	mCanBeRearrange = other->mCanBeRearrange;
	mItemFilter = other->mItemFilter;
	mFormFilter = other->mFormFilter;
	OnItemAddedDelegate = other->OnItemAddedDelegate;
	OnItemRemovedDelegate = other->OnItemRemovedDelegate;
	OnSlotUpdatedDelegate = other->OnSlotUpdatedDelegate;
	mNativeItemAddedDelegate = other->mNativeItemAddedDelegate;
	mNativeItemRemovedDelegate = other->mNativeItemRemovedDelegate;
	ReplaceStacks(other->mInventoryStacks);

	mPropertyReplicator.MarkPropertyDirty(TEXT("mArbitrarySlotSizes"));
	mPropertyReplicator.MarkPropertyDirty(TEXT("mAllowedItemDescriptors"));
	mPropertyReplicator.MarkPropertyDirty(TEXT("mCanBeRearrange"));
	UpdateRuleFlags();
}

void UQPInventoryComponent::CopyInTheseItemStacks(const TArray<FInventoryStack>& stacks)
{
	TArray<FInventoryStack> replaced = mInventoryStacks;
	for (int32 index = 0; index < FMath::Min(stacks.Num(), replaced.Num()); ++index)
	{
		replaced[index] = stacks[index];
	}
	ReplaceStacks(replaced);
}
