// Transfer of items and fluids: to and from the wagon, and through belts and pipes

#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Inventory/QPInventoryComponent.h"
#include "Pipes/QPPipeConnectionComponent.h"
#include "Railways/QPBuildableTrainPlatformCargo.h"
#include "VarnholtLog.h"

// Filters

bool AQPBuildableTrainPlatformCargo::FilterResourceForms(TSubclassOf<UObject> itemClass, int32) const
{
	const TSubclassOf<UQPItemDescriptor> item = itemClass.Get();
	const EResourceForm form = item ? UQPItemDescriptor::GetForm(item) : EResourceForm::RF_INVALID;
	switch (mFreightCargoType)
	{
	case EFreightCargoType::FCT_Standard:
		return form == EResourceForm::RF_SOLID;
	case EFreightCargoType::FCT_Liquid:
		return IsFluid(form);
	default:
		return false;
	}
}

const TArray<TSubclassOf<UQPItemDescriptor>>& AQPBuildableTrainPlatformCargo::GetActiveFilter() const
{
	return mIsInLoadMode ? mDockingRuleSet.LoadFilterDescriptors : mDockingRuleSet.UnloadFilterDescriptors;
}

bool AQPBuildableTrainPlatformCargo::PassesFilter(const FInventoryStack& stack) const
{
	const TArray<TSubclassOf<UQPItemDescriptor>>& filter = GetActiveFilter();
	return stack.HasItems() &&
		   (filter.IsEmpty() || filter.ContainsByPredicate([&stack](const TSubclassOf<UQPItemDescriptor>& item)
									{ return item && stack.Item.ItemClass->IsChildOf(item); }));
}

TArray<int32> AQPBuildableTrainPlatformCargo::FindStacksToMove(const UQPInventoryComponent* from) const
{
	TArray<int32> slots;
	for (int32 slot = 0; slot < from->GetSizeLinear(); ++slot)
	{
		if (PassesFilter(from->GetStackFromIndex(slot)))
		{
			slots.Add(slot);
		}
	}
	return slots;
}

static TArray<FInventoryStack> GetStacks(const UQPInventoryComponent* inventory, const TArray<int32>& slots)
{
	TArray<FInventoryStack> stacks;
	for (const int32 slot : slots)
	{
		stacks.Add(inventory->GetStackFromIndex(slot));
	}
	return stacks;
}

static int32 CountStacks(const UQPInventoryComponent* inventory)
{
	int32 count = 0;
	for (int32 slot = 0; slot < inventory->GetSizeLinear(); ++slot)
	{
		count += inventory->GetStackFromIndex(slot).HasItems();
	}
	return count;
}

/** Returns how many empty slots the stacks would take. Items first fill up the stacks that are already in the inventory. */
static int32 CountNewStacks(const UQPInventoryComponent* to, const TArray<FInventoryStack>& stacks)
{
	const auto getSize = [](const FInventoryItem& item)
	{ return item.HasState() ? 1 : UQPItemDescriptor::GetStackSize(item.ItemClass); };
	TMap<const UClass*, int32> space;
	for (int32 slot = 0; slot < to->GetSizeLinear(); ++slot)
	{
		const FInventoryStack& stack = to->GetStackFromIndex(slot);
		if (stack.HasItems())
		{
			space.FindOrAdd(stack.Item.ItemClass) += getSize(stack.Item) - stack.NumItems;
		}
	}
	int32 count = 0;
	for (const FInventoryStack& stack : stacks)
	{
		int32& left = space.FindOrAdd(stack.Item.ItemClass);
		if (stack.NumItems > left)
		{
			++count;
			left += getSize(stack.Item);
		}
		left -= stack.NumItems;
	}
	return count;
}

static int32 GetFluid(const UQPInventoryComponent* tank)
{
	// A wagon whose data are missing in a damaged save has no slots before it begins play.
	return tank->IsValidIndex(0) && tank->GetStackFromIndex(0).HasItems() ? tank->GetStackFromIndex(0).NumItems : 0;
}

static bool CanJoin(const UQPInventoryComponent* from, const UQPInventoryComponent* to)
{
	return GetFluid(to) == 0 || GetFluid(from) == 0 ||
		   from->GetStackFromIndex(0).Item.ItemClass == to->GetStackFromIndex(0).Item.ItemClass;
}

// Docked wagon

bool AQPBuildableTrainPlatformCargo::UpdateLoadSettings()
{
	AQPFreightWagon* const wagon = GetDockedWagon();
	const UQPInventoryComponent* const freight = wagon->GetFreightInventory();
	const bool isAnythingHere = !FindStacksToMove(mInventory).IsEmpty();
	// Resets the members for unloading, because players may have changed the mode since the last train.
	mCanUnloadAny = mIsFullUnload = false;
	mIsFullLoad = isAnythingHere && freight->IsEmpty();
	mCanLoadAny = isAnythingHere &&
				  (mIsFullLoad || (mFreightCargoType == EFreightCargoType::FCT_Liquid
										  ? GetFluid(freight) < wagon->GetScaledFluidStackSize() && CanJoin(mInventory, freight)
										  : freight->FindEmptyIndex() != INDEX_NONE));
	if (mCanLoadAny && wagon->GetFreightCargoType() == EFreightCargoType::FCT_NONE)
	{
		wagon->SetTransitoryCargoType(mFreightCargoType);
	}
	return mCanLoadAny;
}

bool AQPBuildableTrainPlatformCargo::UpdateUnloadSettings()
{
	const UQPInventoryComponent* const freight = GetDockedWagon()->GetFreightInventory();
	const TArray<int32> slots = FindStacksToMove(freight);
	mCanLoadAny = mIsFullLoad = false;
	const bool hasRoomForAll = !slots.IsEmpty() && mInventory->HasEnoughSpaceForStacks(GetStacks(freight, slots));
	mIsFullUnload = hasRoomForAll && slots.Num() == CountStacks(freight);
	mCanUnloadAny =
		hasRoomForAll ||
		(!slots.IsEmpty() && (mFreightCargoType == EFreightCargoType::FCT_Liquid
									 ? GetFluid(mInventory) < GetScaledFluidStackSize() && CanJoin(freight, mInventory)
									 : mInventory->FindEmptyIndex() != INDEX_NONE));
	return mCanUnloadAny;
}

void AQPBuildableTrainPlatformCargo::EvaluateFreightInventoryStatus()
{
	const AQPFreightWagon* const wagon = GetDockedWagon();
	if (!wagon)
	{
		return;
	}
	const UQPInventoryComponent* const freight = wagon->GetFreightInventory();
	const UQPInventoryComponent* const from = mIsInLoadMode ? mInventory.Get() : freight;
	const TArray<int32> slots = FindStacksToMove(from);
	mHasAnyRelevantStacksToMove = !slots.IsEmpty();
	mIsWagonEmpty = freight->IsEmpty();
	if (mFreightCargoType == EFreightCargoType::FCT_Liquid)
	{
		const int32 both = GetFluid(freight) + GetFluid(mInventory);
		mIsWagonFull = GetFluid(freight) >= wagon->GetScaledFluidStackSize();
		mIsTransferConditionMet = CanJoin(freight, mInventory) &&
								  (mIsInLoadMode ? both >= wagon->GetScaledFluidStackSize() : both <= GetScaledFluidStackSize());
	}
	else
	{
		mIsWagonFull = freight->FindEmptyIndex() == INDEX_NONE;
		const TArray<FInventoryStack> stacks = GetStacks(from, slots);
		mIsTransferConditionMet = mIsInLoadMode
									  ? CountStacks(freight) + CountNewStacks(freight, stacks) >= wagon->GetInventorySize()
									  : stacks.IsEmpty() || mInventory->HasEnoughSpaceForStacks(stacks);
	}
}

void AQPBuildableTrainPlatformCargo::TransferInventory(UQPInventoryComponent* from, UQPInventoryComponent* to)
{
	if (!from || !to)
	{
		return;
	}
	if (from->IsEmpty())
	{
		UE_LOG(LogRailroad, Log, TEXT("No Inventory available for transfer."));
		return;
	}
	const bool isLiquid = mFreightCargoType == EFreightCargoType::FCT_Liquid;
	UpdateItemTransferRate(isLiquid ? TransferFluid(from, to) : TransferItems(from, to));
	UE_LOG(LogRailroad, Log, TEXT("%s"),
		from->IsEmpty()                     ? TEXT("Transfer Inventory --> Completed: No more inventory in FROM inventory.")
		: !FindStacksToMove(from).IsEmpty() ? TEXT("Transfer Inventory --> Completed: No more space available in TO inventory.")
											: TEXT("Transfer Inventory --> Completed: Rules limited transfer."));
}

int32 AQPBuildableTrainPlatformCargo::TransferItems(UQPInventoryComponent* from, UQPInventoryComponent* to)
{
	AQPFreightWagon* const wagon = GetDockedWagon();
	UQPInventoryComponent* const freight = wagon->GetFreightInventory();
	if (to == freight)
	{
		wagon->UpdateFreightCargoType(EFreightCargoType::FCT_Standard);
	}
	// Suppresses the delegates, so that the wagon is updated only once, at the end.
	freight->SetSuppressOnItemAddedDelegate(true);
	freight->SetSuppressOnItemRemovedDelegate(true);
	int32 numMoved = 0;
	for (const int32 slot : FindStacksToMove(from))
	{
		const FInventoryStack stack = from->GetStackFromIndex(slot);
		if (!to->HasEnoughSpaceForStack(stack))
		{
			break;
		}
		from->RemoveAllFromIndex(slot);
		numMoved += to->AddStack(stack);
	}
	freight->SetSuppressOnItemAddedDelegate(false);
	freight->SetSuppressOnItemRemovedDelegate(false);
	wagon->UpdateFreightPayloadMass();
	wagon->UpdateFreightCargoType(EFreightCargoType::FCT_NONE);
	return numMoved;
}

int32 AQPBuildableTrainPlatformCargo::TransferFluid(UQPInventoryComponent* from, UQPInventoryComponent* to)
{
	AQPFreightWagon* const wagon = GetDockedWagon();
	if (to == wagon->GetFreightInventory())
	{
		wagon->UpdateFreightCargoType(EFreightCargoType::FCT_Liquid);
	}
	const FInventoryStack fluid = from->GetStackFromIndex(0);
	const int32 numMoved = PassesFilter(fluid) && CanJoin(from, to) ? to->AddStackToIndex(0, fluid, true) : 0;
	if (numMoved > 0)
	{
		from->RemoveFromIndex(0, numMoved);
	}
	return numMoved;
}

float AQPBuildableTrainPlatformCargo::GetCurrentItemTransferRate() const
{
	const float rate = mIsInLoadMode ? mSmoothedLoadRate : mSmoothedUnloadRate;
	return mFreightCargoType == EFreightCargoType::FCT_Liquid ? rate * 0.001f : rate;
}

void AQPBuildableTrainPlatformCargo::UpdateItemTransferRate(int32 amount)
{
	float& time = mIsInLoadMode ? mTimeSinceLastLoadTransferUpdate : mTimeSinceLastUnloadTransferUpdate;
	float& rate = mIsInLoadMode ? mSmoothedLoadRate : mSmoothedUnloadRate;
	if (time > 0)
	{
		rate = 0.5f * (float(amount) / time) + 0.5f * rate;
		time = 0;
	}
	MarkShownValueDirty(mIsInLoadMode ? TEXT("mSmoothedLoadRate") : TEXT("mSmoothedUnloadRate"));
	OnRep_SmoothedRate();
}

void AQPBuildableTrainPlatformCargo::OnRep_SmoothedRate()
{
	const float rate = mIsInLoadMode ? mSmoothedLoadRate : mSmoothedUnloadRate;
	mOnTransferRateUpdated.Broadcast(FMath::TruncToInt(mFreightCargoType == EFreightCargoType::FCT_Liquid ? rate * 1000 : rate));
}

// Transfer through belts and pipes, called by worker threads

bool AQPBuildableTrainPlatformCargo::CanProduce_Implementation() const
{
	return mDockedRailroadVehicle && mPlatformDockingStatus >= ETrainPlatformDockingStatus::ETPDS_Loading &&
		   mPlatformDockingStatus <= ETrainPlatformDockingStatus::ETPDS_WaitingForTransfer;
}

void AQPBuildableTrainPlatformCargo::Factory_Tick(float dt)
{
	Super::Factory_Tick(dt);
	if (!HasAuthority())
	{
		return;
	}
	mTimeSinceLastLoadTransferUpdate += dt;
	mTimeSinceLastUnloadTransferUpdate += dt;
	if (mHasDockedActor)
	{
		EvaluateFreightInventoryStatus();
		mCurrentDockForDuration += dt;
		if (!IsValid(mDockedRailroadVehicle.Get()))
		{
			Undock();
		}
	}
	if (mFreightCargoType == EFreightCargoType::FCT_Liquid && dt > 0)
	{
		const float share = FMath::Min(dt * 0.5f, 1.f);
		const auto smooth = [&](float& rate, int32& amount, const TCHAR* name)
		{
			rate = FMath::Lerp(rate, float(Exchange(amount, 0)) / dt * 0.001f, share);
			MarkShownValueDirty(name);
		};
		smooth(mReplicatedOutflowRate, mPipeOutflowThisTick, TEXT("mReplicatedOutflowRate"));
		smooth(mReplicatedInflowRate, mPipeInflowThisTick, TEXT("mReplicatedInflowRate"));
	}
}

void AQPBuildableTrainPlatformCargo::Factory_CollectInput_Implementation()
{
	if (!ShouldLockIncomingOutgoing())
	{
		Factory_CollectInto(mInventory);
	}
}

/** Returns the last slot that contains items, because belts take items from the end. -1 if there is none. */
static int32 FindLastStack(const UQPInventoryComponent* inventory)
{
	int32 slot = inventory->GetSizeLinear() - 1;
	while (slot >= 0 && !inventory->GetStackFromIndex(slot).HasItems())
	{
		--slot;
	}
	return slot;
}

bool AQPBuildableTrainPlatformCargo::Factory_PeekOutput_Implementation(
	const UQPFactoryConnectionComponent* connection, TArray<FInventoryItem>& out_items, TSubclassOf<UQPItemDescriptor> type) const
{
	const int32 slot = ShouldLockIncomingOutgoing() ? INDEX_NONE : FindLastStack(mInventory);
	if (slot != INDEX_NONE)
	{
		out_items.Add(mInventory->GetStackFromIndex(slot).Item);
	}
	return slot != INDEX_NONE;
}

bool AQPBuildableTrainPlatformCargo::Factory_GrabOutput_Implementation(UQPFactoryConnectionComponent* connection,
	FInventoryItem& out_item, float& out_OffsetBeyond, TSubclassOf<UQPItemDescriptor> type)
{
	const int32 slot = ShouldLockIncomingOutgoing() ? INDEX_NONE : FindLastStack(mInventory);
	if (slot != INDEX_NONE)
	{
		out_item = mInventory->GetStackFromIndex(slot).Item;
		out_OffsetBeyond = 0;
		mInventory->RemoveFromIndex(slot, 1);
	}
	return slot != INDEX_NONE;
}

void AQPBuildableTrainPlatformCargo::Factory_PullPipeInput_Implementation(float dt)
{
	for (UQPPipeConnectionComponent* const connection : mPipeInputConnections)
	{
		const FInventoryStack& held = mInventory->GetStackFromIndex(0);
		const int32 room = GetScaledFluidStackSize() - GetFluid(mInventory);
		FInventoryStack pulled;
		if (!ShouldLockIncomingOutgoing() && room > 0 &&
			connection->Factory_PullPipeInput(dt, pulled, held.HasItems() ? held.Item.ItemClass : nullptr, room))
		{
			mPipeInflowThisTick += mInventory->AddStackToIndex(0, pulled, true);
		}
	}
}

void AQPBuildableTrainPlatformCargo::Factory_PushPipeOutput_Implementation(float dt)
{
	for (UQPPipeConnectionComponent* const connection : mPipeOutputConnections)
	{
		const FInventoryStack held = mInventory->GetStackFromIndex(0);
		const int32 numPushed =
			!ShouldLockIncomingOutgoing() && held.HasItems() ? connection->Factory_PushPipeOutput(dt, held) : 0;
		if (numPushed > 0)
		{
			mPipeOutflowThisTick += numPushed;
			mInventory->RemoveFromIndex(0, numPushed);
		}
	}
}
