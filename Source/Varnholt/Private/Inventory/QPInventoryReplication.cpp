#include "Inventory/QPInventoryComponent.h"
#include "Net/Replication.h"
#include "Saving/VarnholtCustomVersion.h"
#include "UObject/Property.h"

static const FName InventoryStacksName(TEXT("mInventoryStacks"));
static const FName AllowedItemDescriptorsName(TEXT("mAllowedItemDescriptors"));
static const FName ArbitrarySlotSizesName(TEXT("mArbitrarySlotSizes"));

void UQPInventoryComponent::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_WITH_PARAMS(UQPInventoryComponent, mPropertyReplicator, (FDoRepLifetimeParams{.bIsPushBased = true}));
}

void UQPInventoryComponent::GetConditionalReplicatedProps(TArray<FQPCondReplicatedProperty>& out_properties) const
{
	const UClass* const type = UQPInventoryComponent::StaticClass();
	out_properties.Emplace(
		type, InventoryStacksName, TEXT("OnRep_InventoryStacks"), &UQPInventoryComponent::NetDeltaSerializeInventoryStacksFast);
	out_properties.Emplace(type, AllowedItemDescriptorsName, TEXT("OnRep_AllowedItemDescriptors"));
	out_properties.Emplace(type, ArbitrarySlotSizesName, TEXT("OnRep_ArbitrarySlotSizes"));
	out_properties.Emplace(type, TEXT("mCanBeRearrange"));
}

bool UQPInventoryComponent::IsPropertyRelevantForConnection(UNetConnection* connection, const FProperty* property) const
{
	const IQPConditionalReplicationInterface* const owner = mReplicationRelevancyOwner.GetInterface();
	if (owner && !owner->IsPropertyRelevantForConnection(connection, nullptr))
	{
		return false;
	}
	const FName name = property ? property->GetFName() : NAME_None;
	return (name != AllowedItemDescriptorsName || mAnyAllowedItemSet) &&
		   (name != ArbitrarySlotSizesName || mAnyArbitrarySlotSizeSet);
}

void UQPInventoryComponent::SetReplicationRelevancyOwner(UObject* owner)
{
	checkf(!IsInObjectConstructor(),
		TEXT("UQPInventoryComponent::SetReplicationRelevancyOwner should not be called in the Object Constructor. Call it in "
			 "BeginPlay instead."));
	if (HasAnyFlags(RF_ClassDefaultObject | RF_ArchetypeObject) || owner == mReplicationRelevancyOwner.GetObject())
	{
		return;
	}
	if (const IQPConditionalReplicationInterface* const previous = mReplicationRelevancyOwner.GetInterface())
	{
		previous->OnInvalidateRelevantPropertiesCache().RemoveAll(this);
	}
	mReplicationRelevancyOwner = owner;
	mPropertyReplicator.InvalidateRelevantPropertiesCache();
	if (const IQPConditionalReplicationInterface* const present = mReplicationRelevancyOwner.GetInterface())
	{
		present->OnInvalidateRelevantPropertiesCache().AddUObject(
			this, &UQPInventoryComponent::OnRelevancyOwnerInvalidatedRelevantPropertiesCache);
	}
}

void UQPInventoryComponent::OnRelevancyOwnerInvalidatedRelevantPropertiesCache()
{
	mPropertyReplicator.InvalidateRelevantPropertiesCache();
}

// Format: number of slots, number of item classes, these classes, then each slot. An empty slot is 0. Other slots have the index of their
// class + 1, the number of items, and the state.

static void WriteStacks(const TArray<FInventoryStack>& stacks, FArchive& out)
{
	TArray<UClass*, TInlineAllocator<16>> kinds;
	for (const FInventoryStack& stack : stacks)
	{
		if (stack.Item.IsValid())
		{
			kinds.AddUnique(stack.Item.ItemClass);
		}
	}
	int32 numStacks = stacks.Num();
	int32 numKinds = kinds.Num();
	out << numStacks << numKinds;
	for (UObject* kind : kinds)
	{
		out << kind;
	}
	for (const FInventoryStack& stack : stacks)
	{
		uint32 kind = stack.HasItems() ? uint32(kinds.Find(stack.Item.ItemClass)) + 1 : 0;
		out.SerializeIntPacked(kind);
		if (kind != 0)
		{
			uint32 count = uint32(stack.NumItems);
			uint8 hasState = stack.Item.HasState();
			out.SerializeIntPacked(count);
			out.SerializeBits(&hasState, 1);
			if (hasState)
			{
				FQPDynamicStruct state = stack.Item.GetItemState();
				state.Serialize(out);
			}
		}
	}
}

static void ReadStack(FInventoryStack& stack, const TArray<UClass*, TInlineAllocator<16>>& kinds, FArchive& in)
{
	uint32 kind = 0;
	in.SerializeIntPacked(kind);
	if (kind == 0)
	{
		stack = FInventoryStack();
		return;
	}
	uint32 count = 0;
	uint8 hasState = 0;
	in.SerializeIntPacked(count);
	in.SerializeBits(&hasState, 1);
	FQPDynamicStruct state;
	if (hasState)
	{
		state.Serialize(in);
	}

	const TSubclassOf<UQPItemDescriptor> itemClass = kind <= uint32(kinds.Num()) ? kinds[int32(kind) - 1] : nullptr;
	if (!itemClass || count > uint32(TNumericLimits<int32>::Max()))
	{
		stack = FInventoryStack();
		return;
	}
	if (stack.Item.ItemClass != itemClass)
	{
		stack.Item.CachedStackSize = INDEX_NONE;
	}
	stack.Item.ItemClass = itemClass;
	stack.Item.ItemState = MoveTemp(state);
	stack.NumItems = int32(count);
}

static void ReadStacks(TArray<FInventoryStack>& stacks, FArchive& in)
{
	int32 numStacks = 0;
	int32 numKinds = 0;
	in << numStacks << numKinds;
	// Refuses damaged data. Each stack takes at least one byte, and each item class is used by a stack.
	if (numStacks < 0 || numKinds < 0 || numKinds > numStacks || numStacks > in.BytesLeft())
	{
		in.SetError();
		return;
	}
	TArray<UClass*, TInlineAllocator<16>> kinds;
	for (int32 index = 0; index < numKinds; ++index)
	{
		UObject* kind = nullptr;
		in << kind;
		kinds.Add(Cast<UClass>(kind));
	}
	stacks.SetNum(numStacks);
	for (FInventoryStack& stack : stacks)
	{
		ReadStack(stack, kinds, in);
	}
}

bool UQPInventoryComponent::NetDeltaSerializeInventoryStacksFast(
	const FProperty* property, void* value, FNetDeltaSerializeInfo& info)
{
	TArray<FInventoryStack>& stacks = *static_cast<TArray<FInventoryStack>*>(value);
	if (info.Writer)
	{
		WriteStacks(stacks, *info.Writer);
	}
	else if (info.Reader)
	{
		ReadStacks(stacks, *info.Reader);
	}
	return info.Writer || info.Reader;
}

void UQPInventoryComponent::OnRep_InventoryStacks(const TArray<FInventoryStack>& oldStacks)
{
	FitSlotRules();
	const int32 oldSize = oldStacks.Num();
	const int32 newSize = mInventoryStacks.Num();
	if (oldSize != newSize)
	{
		ResizeInventoryDelegate.Broadcast(oldSize, newSize);
	}
	const FInventoryStack none;
	for (int32 index = 0; mNativeSlotChangedDelegate.IsBound() && index < FMath::Max(oldSize, newSize); ++index)
	{
		if (!(index < oldSize ? oldStacks[index] : none).IsLike(index < newSize ? mInventoryStacks[index] : none))
		{
			mNativeSlotChangedDelegate.Broadcast(index);
		}
	}
	if (!OnItemAddedDelegate.IsBound() && !OnItemRemovedDelegate.IsBound() && !OnSlotUpdatedDelegate.IsBound())
	{
		return;
	}
	for (int32 index = 0; index < FMath::Max(oldSize, newSize); ++index)
	{
		const FInventoryStack before = index < oldSize ? oldStacks[index] : none;
		// Reads the stack again for each slot, because a listener may change the inventory.
		const FInventoryStack after = mInventoryStacks.IsValidIndex(index) ? mInventoryStacks[index] : none;
		TellOfChange(index, before, after);
		if (index >= oldSize && !after.Item.IsValid())
		{
			OnSlotUpdatedDelegate.Broadcast(index);
		}
	}
}

void UQPInventoryComponent::TellOfChange(int32 index, const FInventoryStack& before, const FInventoryStack& after)
{
	const auto tellOfRemoved = [&](int32 num)
	{
		OnItemRemovedDelegate.Broadcast(before.Item.ItemClass, num, nullptr);
		mNativeItemRemovedDelegate.ExecuteIfBound(before.Item.ItemClass, num, nullptr);
		OnSlotUpdatedDelegate.Broadcast(index);
	};
	const auto tellOfAdded = [&](int32 num)
	{
		OnItemAddedDelegate.Broadcast(after.Item.ItemClass, num, nullptr);
		mNativeItemAddedDelegate.ExecuteIfBound(after.Item.ItemClass, num, nullptr);
		OnSlotUpdatedDelegate.Broadcast(index);
	};
	if (before.Item.ItemClass != after.Item.ItemClass)
	{
		if (before.Item.IsValid())
		{
			tellOfRemoved(before.NumItems);
		}
		if (after.Item.IsValid())
		{
			tellOfAdded(after.NumItems);
		}
	}
	else if (after.NumItems > before.NumItems)
	{
		tellOfAdded(after.NumItems - before.NumItems);
	}
	else if (after.NumItems < before.NumItems)
	{
		tellOfRemoved(before.NumItems - after.NumItems);
	}
}

/** Reports the slots whose allowed item or maximum size has changed. */
template <typename T>
static void TellOfRules(const FOnSlotUpdated& listeners, const TArray<T>& before, const TArray<T>& after)
{
	for (int32 index = 0; index < after.Num(); ++index)
	{
		if (!before.IsValidIndex(index) || !(before[index] == after[index]))
		{
			listeners.Broadcast(index);
		}
	}
}

void UQPInventoryComponent::OnRep_AllowedItemDescriptors(const TArray<TSubclassOf<UQPItemDescriptor>>& previousAllowedItems)
{
	TellOfRules(OnSlotUpdatedDelegate, previousAllowedItems, mAllowedItemDescriptors);
}

void UQPInventoryComponent::OnRep_ArbitrarySlotSizes(const TArray<int32>& previousArbitrarySlotSizes)
{
	TellOfRules(OnSlotUpdatedDelegate, previousArbitrarySlotSizes, mArbitrarySlotSizes);
}

void UQPInventoryComponent::Serialize(FArchive& archive)
{
	archive.UsingCustomVersion(FVarnholtCustomVersion::GUID);
	Super::Serialize(archive);
}

void UQPInventoryComponent::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	for (FInventoryStack& stack : mInventoryStacks)
	{
		stack.Item.Internal_ConvertLegacyItemState();
		if (!stack.Item.IsValid() || stack.NumItems < 0)
		{
			stack = FInventoryStack();
		}
	}
	FitSlotRules();
	UpdateRuleFlags();
	for (int32 index = 0; index < mInventoryStacks.Num(); ++index)
	{
		if (!IsIndexEmpty_Unsafe(index))
		{
			// Does not call overrides, because subclasses load the data of their slots themselves.
			UQPInventoryComponent::OnSlotChanged(index, FInventoryItem::NullInventoryItem);
		}
	}
}
