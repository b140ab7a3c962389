#include "Vehicles/QPBuildableDockingStation.h"

#include "Components/BoxComponent.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Engine/World.h"
#include "Inventory/QPInventoryComponent.h"
#include "Items/QPItemDescriptor.h"
#include "Machines/QPProductionStatus.h"
#include "Misc/CoreGlobals.h"
#include "Net/Replication.h"
#include "VarnholtLog.h"
#include "Vehicles/QPDockableInterface.h"
#include "Vehicles/QPDockingStationInfo.h"
#include "Vehicles/QPDrivingTargetList.h"
#include "Vehicles/QPVehicleSubsystem.h"
#include "Vehicles/QPWheeledVehicle.h"
#include "Vehicles/QPWheeledVehicleInfo.h"

const FName AQPBuildableDockingStation::sFuelTag(TEXT("Fuel"));

AQPBuildableDockingStation::AQPBuildableDockingStation(const FObjectInitializer& initializer)
	: Super(initializer.DoNotCreateDefaultSubobject(InventoryPotentialName))
{
	mInventory = CreateDefaultSubobject<UQPInventoryComponent>(TEXT("Inventory"));
	mInventory->SetIsReplicatedByDefault(true);
	mFuelInventory = CreateDefaultSubobject<UQPInventoryComponent>(TEXT("FuelInventory"));
	mFuelInventory->SetIsReplicatedByDefault(true);
	mForceNetUpdateOnRegisterPlayer = true;
	mToggleDormancyOnInteraction = true;
	mShouldPullPipeInput = false;
	mShouldPushPipeOutput = false;
}

void AQPBuildableDockingStation::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(AQPBuildableDockingStation, mInfo, COND_InitialOnly);
	DOREPLIFETIME(AQPBuildableDockingStation, mIsInLoadMode);
	DOREPLIFETIME(AQPBuildableDockingStation, mIsLoadUnloading);
	DOREPLIFETIME(AQPBuildableDockingStation, mForceSignificance);
	DOREPLIFETIME(AQPBuildableDockingStation, mVehicleFuelConsumptionRate);
	DOREPLIFETIME(AQPBuildableDockingStation, mItemTransferRate);
	DOREPLIFETIME(AQPBuildableDockingStation, mMaximumStackTransferRate);
}

void AQPBuildableDockingStation::GetConditionalReplicatedProps(TArray<FQPCondReplicatedProperty>& out_properties) const
{
	Super::GetConditionalReplicatedProps(out_properties);
	out_properties.Emplace(AQPBuildableDockingStation::StaticClass(), TEXT("mTransferProgress"));
	out_properties.Emplace(AQPBuildableDockingStation::StaticClass(), TEXT("mDockingVehicles"));
}

void AQPBuildableDockingStation::BeginPlay()
{
	if (HasAuthority())
	{
		EnsureInfoCreated();
		if (mDockedActor && !mDockedActor->Implements<UQPDockableInterface>())
		{
			// Only a damaged save names such an actor.
			mDockedActor = nullptr;
		}
	}
	Super::BeginPlay();
	mFuelInventory->mItemFilter.BindUObject(this, &AQPBuildableDockingStation::FilterFuelClasses);
	mInventory->SetDefaultSize(mStorageSizeX * mStorageSizeY);
	mFuelInventory->SetDefaultSize(mFuelInventorySizeX * mFuelInventorySizeY);
	mInventory->SetReplicationRelevancyOwner(this);
	mFuelInventory->SetReplicationRelevancyOwner(this);
	mDockArea = FindDockArea();
	if (!HasAuthority())
	{
		return;
	}
	ForEachComponent<UQPFactoryConnectionComponent>(false,
		[this](UQPFactoryConnectionComponent* connection)
		{
			if (connection->GetDirection() == EFactoryConnectionDirection::FCD_OUTPUT)
			{
				connection->SetInventory(mInventory);
			}
		});
	CollectFromBelts();
	if (GetBlueprintDesigner())
	{
		return;
	}
	if (AQPVehicleSubsystem* const vehicles = AQPVehicleSubsystem::Get(GetWorld()))
	{
		vehicles->AddDockingStation(this);
		CleanUpStationVehicleTargets();
	}
}

void AQPBuildableDockingStation::EndPlay(const EEndPlayReason::Type reason)
{
	Super::EndPlay(reason);
	AQPVehicleSubsystem* const vehicles = HasAuthority() ? AQPVehicleSubsystem::Get(GetWorld()) : nullptr;
	if (vehicles && !GetBlueprintDesigner())
	{
		vehicles->RemoveDockingStation(this);
	}
}

void AQPBuildableDockingStation::Destroyed()
{
	if (HasAuthority())
	{
		Undock();
		if (AQPWheeledVehicle* const vehicle = mRefuelingVehicle.Get())
		{
			vehicle->SetRefuelingStation(nullptr);
		}
		if (IsValid(mInfo.Get()))
		{
			// Has to be called before mInfo is destroyed, because route points refer to the station by its info.
			ForgetTargets();
			mInfo->Destroy();
		}
	}
	Super::Destroyed();
}

void AQPBuildableDockingStation::EnsureInfoCreated()
{
	if (!IsValid(mInfo.Get()))
	{
		mInfo = GetWorld()->SpawnActorDeferred<AQPDockingStationInfo>(
			AQPDockingStationInfo::StaticClass(), GetActorTransform(), this);
		mInfo->Init(this);
		mInfo->FinishSpawning(GetActorTransform());
	}
}

void AQPBuildableDockingStation::PreSerializedToBlueprint()
{
	Super::PreSerializedToBlueprint();
	mTempInfo = Exchange(mInfo, nullptr);
}

void AQPBuildableDockingStation::PostSerializedToBlueprint()
{
	Super::PostSerializedToBlueprint();
	mInfo = Exchange(mTempInfo, nullptr);
}

void AQPBuildableDockingStation::PostSerializedFromBlueprint(bool isBlueprintWorld)
{
	Super::PostSerializedFromBlueprint(isBlueprintWorld);
	mInfo = nullptr;
}

void AQPBuildableDockingStation::RunOnGameThread(void (AQPBuildableDockingStation::*function)())
{
	if (IsInGameThread())
	{
		(this->*function)();
	}
	else
	{
		ScheduleTaskOnMainThread([this, function] { (this->*function)(); });
	}
}

// Docking

bool AQPBuildableDockingStation::DockActor(AActor* actor)
{
	if (!HasAuthority())
	{
		return false;
	}
	if (!IsValid(actor))
	{
		UE_LOG(LogFactory, Warning, TEXT("%s::Dock failed, no nullpeters allowed."), *GetName());
		return false;
	}
	if (!actor->Implements<UQPDockableInterface>())
	{
		UE_LOG(LogFactory, Warning, TEXT("%s::Dock failed, actor must implement QPDockableInterface."), *GetName());
		return false;
	}
	if (actor == mDockedActor)
	{
		UE_LOG(LogFactory, Warning, TEXT("%s::Trying to dock an already docked actor!"), *GetName());
		return false;
	}
	if (IsValid(mDockedActor.Get()))
	{
		Undock();
	}
	mHasDockedActor = true;
	mDockedActor = actor;
	mIsLoadUnloading = true;
	MarkChanged(mIsLoadUnloading);
	if (AQPWheeledVehicle* const vehicle = Cast<AQPWheeledVehicle>(actor))
	{
		if (vehicle->GetRefuelingStation() != this)
		{
			// Ends the refueling at the other station. Otherwise two worker threads would fill the same tank.
			vehicle->SetRefuelingStation(nullptr);
		}
		FDockingVehicleStatistics& statistics = mDockingVehicleStatistics.FindOrAdd(vehicle);
		float& time = statistics.mWeightedAverageTimeBetweenDocks;
		time = time == 0.f ? GetLapTime(vehicle) : (time + statistics.mTimeSinceLastDocking) / 2;
		statistics.mTimeSinceLastDocking = 0.f;
		UpdateMaximumStackTransferRate();
		UpdateItemTransferRate();
	}
	IQPDockableInterface::Execute_WasDocked(actor, this);
	if (mIsInLoadMode && !mInventory->IsEmpty())
	{
		IQPDockableInterface::Execute_OnBeginLoadVehicle(actor);
	}
	const UQPInventoryComponent* const cargo = IQPDockableInterface::Execute_GetDockInventory(actor);
	if (!mIsInLoadMode && cargo && !cargo->IsEmpty())
	{
		IQPDockableInterface::Execute_OnBeginUnloadVehicle(actor);
	}
	mForceSignificance = GetIsSignificant();
	return true;
}

void AQPBuildableDockingStation::Undock(bool notify)
{
	if (!HasAuthority() || !mHasDockedActor)
	{
		return;
	}
	LoadUnloadVehicleComplete();
	if (notify && IsValid(mDockedActor.Get()))
	{
		IQPDockableInterface::Execute_WasUndocked(mDockedActor);
	}
	mHasDockedActor = false;
	mDockedActor = nullptr;
	mForceSignificance = false;
}

float AQPBuildableDockingStation::GetSignificanceRange()
{
	return mForceSignificance ? TNumericLimits<float>::Max() : Super::GetSignificanceRange();
}

void AQPBuildableDockingStation::SetIsInLoadMode(bool isInLoadMode)
{
	if (!HasAuthority() || isInLoadMode == mIsInLoadMode)
	{
		return;
	}
	mIsInLoadMode = isInLoadMode;
	MarkChanged(mIsInLoadMode);
	for (auto& [vehicle, statistics] : mDockingVehicleStatistics)
	{
		statistics.mWeightedAverageItemsTransferred = 0.f;
	}
	UpdateItemTransferRate();
}

// Refueling of parked vehicles

bool AQPBuildableDockingStation::CanBeRefuelingVehicle(const AQPWheeledVehicle* vehicle) const
{
	const AQPBuildableDockingStation* const present = vehicle->GetInfo()->GetCurrentStation();
	return !mRefuelingVehicle.IsValid() && (!present || present == this);
}

void AQPBuildableDockingStation::SetRefuelingVehicle(AQPWheeledVehicle* vehicle)
{
	const AQPWheeledVehicle* const previous = mRefuelingVehicle.Get();
	if (!vehicle && previous && previous == mDockedActor && !previous->IsFollowingPath())
	{
		// Self-driving vehicles undock by themselves. This one follows no path, so a player has driven it away.
		Undock();
	}
	mRefuelingVehicle = vehicle;
}

// Factory tick. Accesses the inventories of vehicles without a lock, because only one station serves a vehicle at a time.

void AQPBuildableDockingStation::Factory_CollectInput_Implementation()
{
	for (UQPFactoryConnectionComponent* const connection : mFactoryInputConnections)
	{
		UQPInventoryComponent& inventory = connection->ComponentHasTag(sFuelTag) ? *mFuelInventory : *mInventory;
		connection->Factory_TakeOffered([&inventory](const FInventoryItem& item)
			{ return inventory.HasEnoughSpaceForItem(item); },
			[&inventory](const FInventoryItem& item) { inventory.AddItem(item); });
	}
}

void AQPBuildableDockingStation::Factory_Tick(float dt)
{
	Super::Factory_Tick(dt);
	if (!HasAuthority())
	{
		return;
	}
	if (mHasDockedActor && !IsValid(mDockedActor.Get()))
	{
		Undock(false);
	}
	for (auto& [vehicle, statistics] : mDockingVehicleStatistics)
	{
		statistics.mTimeSinceLastDocking += statistics.mWeightedAverageTimeBetweenDocks > 0.f ? dt : 0.f;
	}
}

bool AQPBuildableDockingStation::CanProduce_Implementation() const
{
	return Super::CanProduce_Implementation() && (IsValid(mDockedActor.Get()) || mRefuelingVehicle.IsValid());
}

EProductionStatus AQPBuildableDockingStation::GetProductionIndicatorStatus() const
{
	return HasPower() ? EProductionStatus::IS_PRODUCING : EProductionStatus::IS_ERROR;
}

void AQPBuildableDockingStation::Factory_TickProducing(float dt)
{
	Super::Factory_TickProducing(dt);
	if (IsValid(mDockedActor.Get()))
	{
		mTransferProgress += dt;
		if (mTransferProgress >= mTransferSpeed)
		{
			mTransferProgress = 0.f;
			if (mIsLoadUnloading)
			{
				Factory_TransferItems();
			}
		}
		MarkShownValueDirty(TEXT("mTransferProgress"));
		if (AQPWheeledVehicle* const vehicle = Cast<AQPWheeledVehicle>(mDockedActor.Get()))
		{
			Factory_LoadFuel(vehicle, dt / mFuelTransferSpeed);
		}
	}
	AQPWheeledVehicle* const parked = mRefuelingVehicle.Get();
	if (parked && parked != mDockedActor)
	{
		Factory_LoadFuel(parked, dt / mFuelTransferSpeed);
	}
}

void AQPBuildableDockingStation::Factory_TransferItems()
{
	UQPInventoryComponent* const cargo = IQPDockableInterface::Execute_GetDockInventory(mDockedActor);
	if (!cargo)
	{
		return;
	}
	UQPInventoryComponent& from = mIsInLoadMode ? *mInventory : *cargo;
	UQPInventoryComponent& to = mIsInLoadMode ? *cargo : *mInventory;
	const int32 slot = mIsInLoadMode ? from.GetFullestStackIndex() : from.GetFirstIndexWithItem();
	FInventoryStack stack;
	if (slot != INDEX_NONE && from.GetStackFromIndex(slot, stack) && stack.HasItems())
	{
		const int32 share = int32(float(UQPItemDescriptor::GetStackSize(stack.Item.GetItemClass())) * mStackTransferSize);
		stack.NumItems = FMath::Min(stack.NumItems, FMath::Max(share, 1));
		if (to.HasEnoughSpaceForStack(stack))
		{
			to.AddStack(stack);
			from.RemoveFromIndex(slot, stack.NumItems);
			mItemsTransferred += float(stack.NumItems);
			if (!from.IsEmpty())
			{
				return;
			}
		}
	}
	LoadUnloadVehicleComplete();
}

void AQPBuildableDockingStation::Factory_LoadFuel(AQPWheeledVehicle* vehicle, float fraction)
{
	const int32 slot = mFuelInventory->GetFirstIndexWithItem();
	UQPInventoryComponent* const tank = vehicle->GetFuelInventory();
	FInventoryStack stack;
	if (slot == INDEX_NONE || !tank || !mFuelInventory->GetStackFromIndex(slot, stack))
	{
		return;
	}
	const bool isNew = mFuelClass != stack.Item.GetItemClass();
	mFuelClass = stack.Item.GetItemClass();
	// The fraction is infinite if mFuelTransferSpeed is 0.
	const int32 share = FMath::CeilToInt(float(UQPItemDescriptor::GetStackSize(mFuelClass)) * FMath::Min(fraction, 1.f));
	stack.NumItems = FMath::Min(stack.NumItems, share);
	// `true` allows AddStack to add only a part of the stack, so that the tank becomes completely full.
	if (const int32 added = tank->AddStack(stack, true); added > 0)
	{
		mFuelInventory->RemoveFromIndex(slot, added);
	}
	if (isNew && !mDockingVehicles.IsEmpty())
	{
		RunOnGameThread(&AQPBuildableDockingStation::UpdateVehicleFuelConsumptionRate);
	}
}

void AQPBuildableDockingStation::LoadUnloadVehicleComplete()
{
	if (!mIsLoadUnloading)
	{
		return;
	}
	mIsLoadUnloading = false;
	MarkChanged(mIsLoadUnloading);
	if (!IsValid(mDockedActor.Get()))
	{
		return;
	}
	if (FDockingVehicleStatistics* const statistics = mDockingVehicleStatistics.Find(Cast<AQPWheeledVehicle>(mDockedActor.Get())))
	{
		float& items = statistics->mWeightedAverageItemsTransferred;
		items = items == 0.f ? mItemsTransferred : (items + mItemsTransferred) / 2;
		mItemsTransferred = 0.f;
		RunOnGameThread(&AQPBuildableDockingStation::UpdateItemTransferRate);
	}
	ScheduleTaskOnMainThread(
		[actor = TWeakObjectPtr<AActor>(mDockedActor.Get())]
		{
			if (actor.IsValid())
			{
				IQPDockableInterface::Execute_OnTransferComplete(actor.Get());
			}
		});
}

bool AQPBuildableDockingStation::IsValidFuel(TSubclassOf<UQPItemDescriptor> fuel) const
{
	return fuel && UQPItemDescriptor::GetEnergyValue(fuel) > 0.f;
}

bool AQPBuildableDockingStation::FilterFuelClasses(TSubclassOf<UObject> itemClass, int32) const
{
	return IsValidFuel(itemClass.Get());
}
