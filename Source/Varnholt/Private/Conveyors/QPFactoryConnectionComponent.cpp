#include "Conveyors/QPFactoryConnectionComponent.h"

#include "Buildables/QPBuildable.h"
#include "Inventory/QPInventoryComponent.h"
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
	TellOfChange();
	other->TellOfChange();
}

void UQPFactoryConnectionComponent::ClearConnection()
{
	UQPFactoryConnectionComponent* const other = mConnectedComponent;
	mConnectedComponent = nullptr;
	mHasConnectedComponent = false;
	if (other)
	{
		other->mConnectedComponent = nullptr;
		other->mHasConnectedComponent = false;
		TellOfChange();
		other->TellOfChange();
	}
}

void UQPFactoryConnectionComponent::TellOfChange()
{
	if (IsValid(mOuterBuildable.Get()))
	{
		mOuterBuildable->OnFactoryConnectionChanged(this);
	}
}

UQPFactoryConnectionComponent* UQPFactoryConnectionComponent::FindOutput() const
{
	check(mDirection == EFactoryConnectionDirection::FCD_OUTPUT || mDirection == EFactoryConnectionDirection::FCD_INPUT);
	UQPFactoryConnectionComponent* const giver = mDirection == EFactoryConnectionDirection::FCD_OUTPUT
													 ? const_cast<UQPFactoryConnectionComponent*>(this)
													 : mConnectedComponent.Get();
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
	if (output->mForwardPeekAndGrabToBuildable)
	{
		check(output->mOuterBuildable);
		return output->mOuterBuildable->Factory_PeekOutput(output, out_items, type);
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

bool UQPFactoryConnectionComponent::Factory_GrabOutput(
	FInventoryItem& out_item, float& out_OffsetBeyond, TSubclassOf<UQPItemDescriptor> type)
{
	UQPFactoryConnectionComponent* const output = FindOutput();
	if (!output)
	{
		return false;
	}
	if (output->mForwardPeekAndGrabToBuildable)
	{
		check(output->mOuterBuildable);
		return output->mOuterBuildable->Factory_GrabOutput(output, out_item, out_OffsetBeyond, type);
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

uint8 UQPFactoryConnectionComponent::MaxNumGrab(float delta) const
{
	return mConnectedComponent && mConnectedComponent->mOuterBuildable ? mConnectedComponent->mOuterBuildable->MaxNumGrab(delta)
																	   : 0;
}
