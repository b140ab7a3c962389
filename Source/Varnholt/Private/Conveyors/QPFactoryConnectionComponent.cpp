#include "Conveyors/QPFactoryConnectionComponent.h"

#include "Buildables/QPBuildable.h"
#include "Items/QPInventoryComponent.h"
#include "VarnholtLog.h"

void UQPFactoryConnectionComponent::OnRegister()
{
	Super::OnRegister();
	mOuterBuildable = GetOwner<AQPBuildable>();
	mHasConnectedComponent = mConnectedComponent != nullptr;
}

void UQPFactoryConnectionComponent::SetConnection(UQPFactoryConnectionComponent* other)
{
	check(other && !mConnectedComponent && !other->mConnectedComponent);
	mConnectedComponent = other;
	mHasConnectedComponent = true;
	other->mConnectedComponent = this;
	other->mHasConnectedComponent = true;
}

void UQPFactoryConnectionComponent::ClearConnection()
{
	if (UQPFactoryConnectionComponent* const other = mConnectedComponent)
	{
		other->mConnectedComponent = nullptr;
		other->mHasConnectedComponent = false;
	}
	mConnectedComponent = nullptr;
	mHasConnectedComponent = false;
}

const UQPFactoryConnectionComponent* UQPFactoryConnectionComponent::FindOutput() const
{
	check(mDirection == EFactoryConnectionDirection::FCD_OUTPUT || mDirection == EFactoryConnectionDirection::FCD_INPUT);
	const UQPFactoryConnectionComponent* const giver =
		mDirection == EFactoryConnectionDirection::FCD_OUTPUT ? this : mConnectedComponent.Get();
	return giver && giver->mDirection == EFactoryConnectionDirection::FCD_OUTPUT ? giver : nullptr;
}

int32 UQPFactoryConnectionComponent::FindSlotToGive(TSubclassOf<UQPItemDescriptor> type) const
{
	const auto gives = [&](int32 slot)
	{
		const FInventoryStack& stack = mConnectionInventory->GetStackFromIndex(slot);
		return stack.HasItems() && (!type || stack.Item.GetItemClass() == type);
	};
	if (mInventoryAccessIndex != INDEX_NONE)
	{
		return mConnectionInventory->IsValidIndex(mInventoryAccessIndex) && gives(mInventoryAccessIndex) ? mInventoryAccessIndex
																										 : INDEX_NONE;
	}
	int32 slot = mConnectionInventory->GetSizeLinear() - 1;
	while (slot >= 0 && !gives(slot))
	{
		--slot;
	}
	return slot;
}

bool UQPFactoryConnectionComponent::Factory_PeekOutput(
	TArray<FInventoryItem>& out_items, TSubclassOf<UQPItemDescriptor> type) const
{
	const UQPFactoryConnectionComponent* const output = FindOutput();
	if (!output)
	{
		return false;
	}
	if (!output->mConnectionInventory)
	{
		UE_LOG(LogFactory, Warning,
			TEXT("%s %s::PeekOutput failed to peek, has no inventory, override PeekOutput or create an inventory."),
			*GetFullNameSafe(output->mOuterBuildable), *output->GetName());
		return false;
	}
	const int32 slot = output->FindSlotToGive(type);
	if (slot != INDEX_NONE)
	{
		out_items.Add(output->mConnectionInventory->GetStackFromIndex(slot).Item);
	}
	return slot != INDEX_NONE;
}

bool UQPFactoryConnectionComponent::Factory_GrabOutput(FInventoryItem& out_item, float&, TSubclassOf<UQPItemDescriptor> type)
{
	const UQPFactoryConnectionComponent* const output = FindOutput();
	if (!output)
	{
		return false;
	}
	if (!output->mConnectionInventory)
	{
		UE_LOG(LogFactory, Warning,
			TEXT("%s %s::GrabOutput failed to grab output, has no inventory, override GrabOutput or create an inventory."),
			*GetFullNameSafe(output->mOuterBuildable), *output->GetName());
		return false;
	}
	const int32 slot = output->FindSlotToGive(type);
	if (slot != INDEX_NONE)
	{
		out_item = output->mConnectionInventory->GetStackFromIndex(slot).Item;
		output->mConnectionInventory->RemoveFromIndex(slot, 1);
	}
	return slot != INDEX_NONE;
}
