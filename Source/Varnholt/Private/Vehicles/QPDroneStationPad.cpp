#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Inventory/QPInventoryComponent.h"
#include "Items/QPItemDescriptor.h"
#include "Misc/CoreGlobals.h"
#include "VarnholtLog.h"
#include "Vehicles/QPBuildableDroneStation.h"
#include "Vehicles/QPDockableInterface.h"
#include "Vehicles/QPDroneStationInfo.h"
#include "Vehicles/QPDroneVehicle.h"

// The landing pad and its queue. A drone that has landed is unloaded, loaded and sent on.

FVector AQPBuildableDroneStation::GetDroneDockingStartLocation() const
{
	return GetActorTransform().TransformPosition(mDroneDockingStartLocationLocal);
}

FVector AQPBuildableDroneStation::GetDroneDockingLocation() const
{
	return GetActorTransform().TransformPosition(mDroneDockingLocationLocal);
}

// Queue of drones that wait for the pad

bool AQPBuildableDroneStation::IsDroneInQueue(const AQPDroneVehicle* drone) const
{
	return mDroneDockingQueue.ContainsByPredicate([drone](const AQPDroneVehicle* waiting) { return waiting == drone; });
}

int32 AQPBuildableDroneStation::RequestDocking(AQPDroneVehicle* drone)
{
	if (!HasAuthority())
	{
		return INDEX_NONE;
	}
	if (!IsValid(drone))
	{
		UE_LOG(LogDroneStation, Error, TEXT("Trying to request docking for invalid drone."));
		return INDEX_NONE;
	}
	if (IsDroneInQueue(drone))
	{
		return INDEX_NONE;
	}
	SetHasDronesInQueue(true);
	return mDroneDockingQueue.Add(drone);
}

void AQPBuildableDroneStation::LeaveQueue(AQPDroneVehicle* drone)
{
	if (mDroneDockingQueue.Remove(drone) > 0)
	{
		TellQueuePositions();
	}
}

void AQPBuildableDroneStation::SetHasDronesInQueue(bool hasDrones)
{
	if (hasDrones == mStationHasDronesInQueue)
	{
		return;
	}
	mStationHasDronesInQueue = hasDrones;
	MarkChanged(mStationHasDronesInQueue);
	// Passes the value, because it may change again before the task runs.
	ScheduleTaskOnMainThread([this, hasDrones] { OnStationHasDroneQueueUpdated(hasDrones); });
}

void AQPBuildableDroneStation::TellQueuePositions() const
{
	for (int32 position = 0; position < mDroneDockingQueue.Num(); ++position)
	{
		mDroneDockingQueue[position]->UpdateDockingQueuePosition(position);
	}
}

// Landing and takeoff

void AQPBuildableDroneStation::EndDockingSequence_Implementation(AQPDroneVehicle* drone, bool shouldTransferItems)
{
	if (!HasAuthority())
	{
		return;
	}
	if (drone != mDockedDrone)
	{
		UE_LOG(LogDroneStation, Warning, TEXT("Trying to finalize docking for unexpected drone. "));
		return;
	}
	if (shouldTransferItems && IsValid(drone))
	{
		SetItemTransferringStage(EItemTransferringStage::ITS_UNLOAD);
		UE_LOG(LogDroneStation, Verbose, TEXT("Drone Station: Started item transfer"));
	}
}

void AQPBuildableDroneStation::EndTakeoffSequence_Implementation(AQPDroneVehicle* drone)
{
	if (HasAuthority() && drone == mDockedDrone)
	{
		mDockedDrone = nullptr;
		MarkChanged(mDockedDrone);
		mRecentlyDockedDrone = drone;
	}
}

void AQPBuildableDroneStation::Undock(bool immediate)
{
	if (!HasAuthority())
	{
		return;
	}
	SetItemTransferringStage(EItemTransferringStage::ITS_NONE);
	if (IsValid(mDockedDrone.Get()) && !immediate)
	{
		mDockedDrone->OnUndocked();
		return;
	}
	mDockedDrone = nullptr;
	MarkChanged(mDockedDrone);
}

void AQPBuildableDroneStation::SetItemTransferringStage(EItemTransferringStage stage)
{
	if (stage == mItemTransferringStage)
	{
		return;
	}
	mItemTransferringStage = stage;
	MarkChanged(mItemTransferringStage);
	if (stage == EItemTransferringStage::ITS_NONE)
	{
		mTransferProgress = 0.f;
		UE_LOG(LogDroneStation, Verbose, TEXT("Drone Station: Ended item transfer"));
	}
	if (!IsValid(mDockedDrone.Get()))
	{
		return;
	}
	if (const AQPBuildableDroneStation* const home = mDockedDrone->GetHomeStation(); IsValid(home))
	{
		home->GetInfo()->SetDroneStatus(stage == EItemTransferringStage::ITS_UNLOAD ? EDroneStatus::EDS_UNLOADING
										: stage == EItemTransferringStage::ITS_LOAD ? EDroneStatus::EDS_LOADING
																					: EDroneStatus::EDS_DOCKED);
	}
	// Passes the stage, because an empty drone goes through several stages before the tasks run.
	ScheduleTaskOnMainThread([this, stage] { TellTransferStage(stage); });
}

void AQPBuildableDroneStation::TellTransferStage(EItemTransferringStage stage) const
{
	if (!IsValid(mDockedDrone.Get()))
	{
		return;
	}
	switch (stage)
	{
	case EItemTransferringStage::ITS_UNLOAD:
		IQPDockableInterface::Execute_OnBeginUnloadVehicle(mDockedDrone);
		break;
	case EItemTransferringStage::ITS_LOAD:
		IQPDockableInterface::Execute_OnBeginLoadVehicle(mDockedDrone);
		break;
	default:
		IQPDockableInterface::Execute_OnTransferComplete(mDockedDrone);
		break;
	}
}

// Factory tick

void AQPBuildableDroneStation::Factory_CollectInput_Implementation()
{
	for (UQPFactoryConnectionComponent* const connection : mFactoryInputConnections)
	{
		UQPInventoryComponent& inventory = connection->ComponentHasTag(sFuelTag) ? *mFuelInventory : *mInputInventory;
		connection->Factory_TakeOffered([&inventory](const FInventoryItem& item)
			{ return inventory.HasEnoughSpaceForItem(item); },
			[&inventory](const FInventoryItem& item) { inventory.AddItem(item); });
	}
}

void AQPBuildableDroneStation::Factory_Tick(float dt)
{
	if (HasAuthority())
	{
		if (mDroneDockingQueue.RemoveAll([](const AQPDroneVehicle* drone) { return !IsValid(drone); }) > 0)
		{
			TellQueuePositions();
		}
		if (!IsValid(mDockedDrone.Get()))
		{
			SetItemTransferringStage(EItemTransferringStage::ITS_NONE);
			mDockedDrone = nullptr;
		}
		SetHasDronesInQueue(!mDroneDockingQueue.IsEmpty());
	}
	Super::Factory_Tick(dt);
}

void AQPBuildableDroneStation::Factory_TickProducing(float dt)
{
	constexpr double Clear = 100;
	Super::Factory_TickProducing(dt);
	if (!IsValid(mRecentlyDockedDrone.Get()) ||
		FVector::DistSquaredXY(mRecentlyDockedDrone->GetActorLocation(), GetDroneDockingStartLocation()) >= FMath::Square(Clear))
	{
		mRecentlyDockedDrone = nullptr;
	}
	if (!IsValid(mDockedDrone.Get()))
	{
		Factory_CallNextDrone();
	}
	else if (IsTransferringItems())
	{
		Factory_TransferItems(dt);
	}
	else if (mDockedDrone->GetCurrentDockingState() == EDroneDockingState::DS_DOCKED &&
			 !IsValid(mDockedDrone->GetCurrentDestinationStation()))
	{
		Factory_SendDrone(dt);
	}
}

void AQPBuildableDroneStation::Factory_CallNextDrone()
{
	if (mRecentlyDockedDrone || mDroneDockingQueue.IsEmpty())
	{
		return;
	}
	mDockedDrone = mDroneDockingQueue[0];
	MarkChanged(mDockedDrone);
	mDroneDockingQueue.RemoveAt(0);
	mDockedDrone->BeginDocking(this);
	TellQueuePositions();
	SetHasDronesInQueue(!mDroneDockingQueue.IsEmpty());
}

void AQPBuildableDroneStation::Factory_TransferItems(float dt)
{
	// The time has a minimum, because the loop would never end if it were 0.
	constexpr float ShortestTime = 0.01f;
	const float time = FMath::Max(mTransferSpeed, ShortestTime);
	UQPInventoryComponent& cargo = *mDockedDrone->GetStorageInventory();
	mTransferProgress += dt;
	while (mTransferProgress >= time && IsTransferringItems())
	{
		mTransferProgress -= time;
		if (mItemTransferringStage == EItemTransferringStage::ITS_UNLOAD)
		{
			const bool hasMoved = Factory_MoveStack(cargo, *mOutputInventory);
			if (hasMoved || !cargo.IsEmpty())
			{
				if (const AQPBuildableDroneStation* const home = mDockedDrone->GetHomeStation(); IsValid(home))
				{
					home->GetInfo()->SetDroneStatus(hasMoved ? EDroneStatus::EDS_UNLOADING : EDroneStatus::EDS_CANNOT_UNLOAD);
				}
				continue;
			}
			UE_LOG(LogDroneStation, Verbose, TEXT("Drone Station: Finished Unloading, starting Loading."));
			SetItemTransferringStage(EItemTransferringStage::ITS_LOAD);
		}
		const bool isDone = !Factory_MoveStack(*mInputInventory, cargo);
		// Without a paired station, the station's own drone has no destination and stays in the loading stage.
		if (isDone && (mDockedDrone != mStationDrone || IsValid(mInfo->GetPairedStation())))
		{
			SetItemTransferringStage(EItemTransferringStage::ITS_NONE);
		}
	}
}

bool AQPBuildableDroneStation::Factory_MoveStack(UQPInventoryComponent& from, UQPInventoryComponent& to) const
{
	for (int32 slot = from.GetFirstIndexWithItem(); slot != INDEX_NONE; slot = from.GetFirstIndexWithItem(slot + 1))
	{
		FInventoryStack stack;
		from.GetStackFromIndex(slot, stack);
		const int32 share = int32(float(UQPItemDescriptor::GetStackSize(stack.Item.GetItemClass())) * mStackTransferSize);
		stack.NumItems = FMath::Min(stack.NumItems, FMath::Max(share, 1));
		if (to.HasEnoughSpaceForStack(stack))
		{
			to.AddStack(stack);
			from.RemoveFromIndex(slot, stack.NumItems);
			return true;
		}
	}
	return false;
}

void AQPBuildableDroneStation::Factory_SendDrone(float dt)
{
	constexpr float SecondsBetweenTries = 1.f;
	const bool isOwn = mDockedDrone == mStationDrone;
	const AQPDroneStationInfo* const partner = mInfo->GetPairedStation();
	AQPBuildableDroneStation* const destination = !isOwn             ? mDockedDrone->GetHomeStation()
												  : IsValid(partner) ? partner->GetStation()
																	 : nullptr;
	mSendCooldown -= dt;
	if (!IsValid(destination) || mSendCooldown > 0.f)
	{
		return;
	}
	if (!mDockedDrone->PrepareTripFromDockedStation(destination))
	{
		mDockedDrone->GetHomeStation()->GetInfo()->SetDroneStatus(EDroneStatus::EDS_NOT_ENOUGH_FUEL);
	}
	else if (isOwn)
	{
		mDockedDrone->BeginNewTrip(destination);
	}
	else
	{
		mDockedDrone->TravelToStation(destination, true);
	}
	mSendCooldown = SecondsBetweenTries;
}
