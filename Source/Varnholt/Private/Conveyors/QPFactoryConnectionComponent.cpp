#include "Conveyors/QPFactoryConnectionComponent.h"

#include "Algo/StableSort.h"
#include "Buildables/QPBuildable.h"
#include "Inventory/QPInventoryComponent.h"
#include "Net/Core/PushModel/PushModel.h"
#include "Net/Replication.h"
#include "Serialization/Archive.h"
#include "VarnholtLog.h"

UQPFactoryConnectionComponent::UQPFactoryConnectionComponent()
{
	SetIsReplicatedByDefault(true);
	SetNetAddressable();
}

void UQPFactoryConnectionComponent::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_WITH_PARAMS(UQPFactoryConnectionComponent, mHasConnectedComponent, FDoRepLifetimeParams{.bIsPushBased = true});
}

void UQPFactoryConnectionComponent::OnRegister()
{
	Super::OnRegister();
	mOuterBuildable = GetTypedOuter<AQPBuildable>();
}

void UQPFactoryConnectionComponent::OnUnregister()
{
	ClearConnection();
	mOuterBuildable = nullptr;
	Super::OnUnregister();
}

void UQPFactoryConnectionComponent::Serialize(FArchive& archive)
{
	const EFactoryConnectionDirection usual = mDirection;
	Super::Serialize(archive);
	// Only conveyors get their direction when they are built. For other buildings, a different direction is an error in the file.
	if (archive.IsLoading() && archive.ArIsSaveGame && usual != EFactoryConnectionDirection::FCD_ANY)
	{
		mDirection = usual;
	}
}

void UQPFactoryConnectionComponent::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	Super::PostLoadGame_Implementation(saveVersion, gameVersion);
	// In the save, the connected component may be missing, or may be connected to another component.
	if (!IsValid(mConnectedComponent.Get()) || mConnectedComponent->mConnectedComponent != this)
	{
		mConnectedComponent = nullptr;
	}
	mHasConnectedComponent = mConnectedComponent != nullptr;
	MARK_PROPERTY_DIRTY_FROM_NAME(UQPFactoryConnectionComponent, mHasConnectedComponent, this);
}

// Connected component (the partner)

void UQPFactoryConnectionComponent::SetPartner(UQPFactoryConnectionComponent* partner)
{
	mConnectedComponent = partner;
	mHasConnectedComponent = partner != nullptr;
	MARK_PROPERTY_DIRTY_FROM_NAME(UQPFactoryConnectionComponent, mHasConnectedComponent, this);
	GetOwner()->FlushNetDormancy();
}

void UQPFactoryConnectionComponent::SetConnection(UQPFactoryConnectionComponent* toComponent)
{
	const auto carriesItems = [](const UQPFactoryConnectionComponent* connection)
	{
		return connection->mDirection == EFactoryConnectionDirection::FCD_INPUT ||
			   connection->mDirection == EFactoryConnectionDirection::FCD_OUTPUT;
	};
	if (!GetOwner()->HasAuthority())
	{
		return;
	}
	if (!toComponent)
	{
		UE_LOG(LogGame, Error, TEXT("Attempt to connection conveyor component '%s' to None!"), *GetFullName());
	}
	else if (toComponent == this)
	{
		UE_LOG(LogGame, Error, TEXT("Attempt to connection conveyor component '%s' to itself!"), *GetFullName());
	}
	else if (mConnectedComponent || toComponent->mConnectedComponent)
	{
		UE_LOG(LogGame, Error, TEXT("Failed to connect conveyor components '%s' and '%s' as one of them is already connected!"),
			*GetFullName(), *toComponent->GetFullName());
	}
	else if (!carriesItems(this) || !carriesItems(toComponent))
	{
		UE_LOG(LogGame, Error,
			TEXT("Failed to connect conveyor components '%s' and '%s' because one of them is a snap only (or any) connection!"),
			*GetFullName(), *toComponent->GetFullName());
	}
	else
	{
		SetPartner(toComponent);
		toComponent->SetPartner(this);
		TellOfChange();
		toComponent->TellOfChange();
	}
}

void UQPFactoryConnectionComponent::ClearConnection()
{
	if (!mHasConnectedComponent || !mConnectedComponent)
	{
		return;
	}
	UQPFactoryConnectionComponent* const other = mConnectedComponent;
	checkf(other->mConnectedComponent == this, TEXT("Attempted to disconnect an already disconnected connection: %s <-> %s"),
		*GetFullName(), *other->GetFullName());
	other->SetPartner(nullptr);
	SetPartner(nullptr);
	TellOfChange();
	other->TellOfChange();
}

void UQPFactoryConnectionComponent::TellOfChange()
{
	if (IsValid(mOuterBuildable.Get()))
	{
		mOuterBuildable->OnFactoryConnectionChanged(this);
	}
}

bool UQPFactoryConnectionComponent::CanConnectTo(const UQPFactoryConnectionComponent* other) const
{
	const auto joins = [](const UQPFactoryConnectionComponent* from, const UQPFactoryConnectionComponent* to)
	{
		return from->mDirection == EFactoryConnectionDirection::FCD_OUTPUT &&
			   to->mDirection == EFactoryConnectionDirection::FCD_INPUT;
	};
	return other && (joins(this, other) || joins(other, this));
}

FVector UQPFactoryConnectionComponent::GetConnectorLocation(bool withClearance) const
{
	return withClearance ? GetComponentTransform().TransformPosition(FVector(mConnectorClearance, 0, 0)) : GetComponentLocation();
}

void UQPFactoryConnectionComponent::SortComponentList(TArray<UQPFactoryConnectionComponent*>& connections)
{
	Algo::StableSortBy(connections,
		[](const UQPFactoryConnectionComponent* connection)
		{
			const FString name = connection->GetName();
			int32 digits = name.Len();
			while (digits > 0 && name[digits - 1] >= TEXT('0') && name[digits - 1] <= TEXT('9'))
			{
				--digits;
			}
			return digits == name.Len() ? INDEX_NONE : FCString::Atoi(*name.RightChop(digits));
		});
}

// Transfer of items to the next building

UQPFactoryConnectionComponent* UQPFactoryConnectionComponent::FindOutput() const
{
	check(mDirection == EFactoryConnectionDirection::FCD_OUTPUT || mDirection == EFactoryConnectionDirection::FCD_INPUT);
	UQPFactoryConnectionComponent* const giver = mDirection == EFactoryConnectionDirection::FCD_OUTPUT
													 ? const_cast<UQPFactoryConnectionComponent*>(this)
													 : mConnectedComponent.Get();
	return giver && giver->mDirection == EFactoryConnectionDirection::FCD_OUTPUT ? giver : nullptr;
}

int32 UQPFactoryConnectionComponent::FindSlotToGive(TSubclassOf<UQPItemDescriptor> type, bool onlyPeeks) const
{
	const TCHAR* const action = onlyPeeks ? TEXT("Peek") : TEXT("Grab");
	const TCHAR* const words = onlyPeeks ? TEXT("peek") : TEXT("grab output");
	if (!mConnectionInventory)
	{
		UE_LOG(LogFactory, Warning,
			TEXT("%s %s::%sOutput failed to %s, has no inventory, override %sOutput or create an inventory."),
			*GetFullNameSafe(mOuterBuildable), *GetName(), action, words, action);
		return INDEX_NONE;
	}
	const auto gives = [&](int32 slot)
	{
		const FInventoryStack& stack = mConnectionInventory->GetStackFromIndex(slot);
		return stack.HasItems() && (!type || stack.Item.GetItemClass() == type);
	};
	if (mInventoryAccessIndex != INDEX_NONE)
	{
		if (!mConnectionInventory->IsValidIndex(mInventoryAccessIndex))
		{
			UE_LOG(LogFactory, Warning, TEXT("%s %s::%sOutput failed to %s, specified mInventoryAccessIndex [ %d ] is invalid."),
				*GetFullNameSafe(mOuterBuildable), *GetName(), action, words, mInventoryAccessIndex);
			return INDEX_NONE;
		}
		return gives(mInventoryAccessIndex) ? mInventoryAccessIndex : INDEX_NONE;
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
		// Null if a save contains a connection that its building does not have any more.
		return output->mOuterBuildable && output->mOuterBuildable->Factory_PeekOutput(output, out_items, type);
	}
	return output->Factory_Internal_PeekOutputInventory(out_items, type);
}

bool UQPFactoryConnectionComponent::Factory_Internal_PeekOutputInventory(
	TArray<FInventoryItem>& out_items, TSubclassOf<UQPItemDescriptor> type) const
{
	const int32 slot = FindSlotToGive(type, true);
	if (slot != INDEX_NONE)
	{
		out_items.Add(mConnectionInventory->GetStackFromIndex(slot).Item);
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
		// Null if a save contains a connection that its building does not have any more.
		return output->mOuterBuildable && output->mOuterBuildable->Factory_GrabOutput(output, out_item, out_OffsetBeyond, type);
	}
	return output->Factory_Internal_GrabOutputInventory(out_item, type);
}

bool UQPFactoryConnectionComponent::Factory_Internal_GrabOutputInventory(
	FInventoryItem& out_item, TSubclassOf<UQPItemDescriptor> type)
{
	const int32 slot = FindSlotToGive(type, false);
	if (slot != INDEX_NONE)
	{
		out_item = mConnectionInventory->GetStackFromIndex(slot).Item;
		mConnectionInventory->RemoveFromIndex(slot, 1);
	}
	return slot != INDEX_NONE;
}

bool UQPFactoryConnectionComponent::Factory_TakeOffered(TFunctionRef<bool(const FInventoryItem&)> hasRoom,
	TFunctionRef<void(const FInventoryItem&)> put, TSubclassOf<UQPItemDescriptor> type)
{
	if (!mHasConnectedComponent || !Factory_PeekOutput(mOfferedItems, type))
	{
		return false;
	}
	for (const FInventoryItem& offered : mOfferedItems)
	{
		FInventoryItem taken;
		float beyond = 0.f;
		if (!hasRoom(offered) || !Factory_GrabOutput(taken, beyond, type))
		{
			break;
		}
		put(taken);
	}
	mOfferedItems.Reset();
	return true;
}

uint8 UQPFactoryConnectionComponent::MaxNumGrab(float delta) const
{
	return mConnectedComponent && mConnectedComponent->mOuterBuildable ? mConnectedComponent->mOuterBuildable->MaxNumGrab(delta)
																	   : 0;
}
