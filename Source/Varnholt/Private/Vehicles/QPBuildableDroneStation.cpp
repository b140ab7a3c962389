#include "Vehicles/QPBuildableDroneStation.h"

#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Engine/World.h"
#include "Interface/QPOutlineComponent.h"
#include "Inventory/QPInventoryComponent.h"
#include "Misc/CoreGlobals.h"
#include "Net/Replication.h"
#include "Vehicles/QPDroneStationInfo.h"
#include "Vehicles/QPDroneSubsystem.h"
#include "Vehicles/QPDroneVehicle.h"

const FName AQPBuildableDroneStation::sFuelTag(TEXT("Fuel"));

AQPBuildableDroneStation::AQPBuildableDroneStation(const FObjectInitializer& initializer)
	: Super(initializer.DoNotCreateDefaultSubobject(InventoryPotentialName))
{
	mInputInventory = CreateDefaultSubobject<UQPInventoryComponent>(TEXT("InputInventory"));
	mOutputInventory = CreateDefaultSubobject<UQPInventoryComponent>(TEXT("OutputInventory"));
	mFuelInventory = CreateDefaultSubobject<UQPInventoryComponent>(TEXT("FuelInventory"));
	for (UQPInventoryComponent* const inventory : {mInputInventory.Get(), mOutputInventory.Get(), mFuelInventory.Get()})
	{
		inventory->SetIsReplicatedByDefault(true);
	}
	mForceNetUpdateOnRegisterPlayer = true;
	mToggleDormancyOnInteraction = true;
	mShouldPullPipeInput = false;
	mShouldPushPipeOutput = false;
}

void AQPBuildableDroneStation::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPBuildableDroneStation, mInfo);
	DOREPLIFETIME(AQPBuildableDroneStation, mStationDrone);
	DOREPLIFETIME(AQPBuildableDroneStation, mDockedDrone);
	DOREPLIFETIME(AQPBuildableDroneStation, mStationHasDronesInQueue);
	DOREPLIFETIME(AQPBuildableDroneStation, mItemTransferringStage);
	DOREPLIFETIME(AQPBuildableDroneStation, mMapText);
}

void AQPBuildableDroneStation::BeginPlay()
{
	if (HasAuthority())
	{
		EnsureInfoCreated();
	}
	Super::BeginPlay();
	mFuelInventory->mItemFilter.BindUObject(this, &AQPBuildableDroneStation::FilterFuelClasses);
	mFuelInventory->OnItemAddedDelegate.AddUniqueDynamic(this, &AQPBuildableDroneStation::OnFuelItemAdded);
	mInputInventory->SetDefaultSize(mStorageSizeX * mStorageSizeY);
	mOutputInventory->SetDefaultSize(mStorageSizeX * mStorageSizeY);
	mFuelInventory->SetDefaultSize(mFuelStorageSizeX * mFuelStorageSizeY);
	for (UQPInventoryComponent* const inventory : {mInputInventory.Get(), mOutputInventory.Get(), mFuelInventory.Get()})
	{
		inventory->SetReplicationRelevancyOwner(this);
	}
	if (!HasAuthority())
	{
		return;
	}
	ForEachComponent<UQPFactoryConnectionComponent>(false,
		[this](UQPFactoryConnectionComponent* connection)
		{
			if (connection->GetDirection() == EFactoryConnectionDirection::FCD_OUTPUT)
			{
				connection->SetInventory(mOutputInventory);
			}
		});
	CollectFromBelts();
	AQPDroneSubsystem* const drones = GetBlueprintDesigner() ? nullptr : AQPDroneSubsystem::Get(GetWorld());
	if (drones)
	{
		drones->AddStation(this);
		AddAsRepresentation();
		// A station from a save may already be paired. Estimates the fuel for trips to the paired station.
		mInfo->UpdateDroneFuelInformation();
	}
	ListenToDrone(true);
}

void AQPBuildableDroneStation::EndPlay(const EEndPlayReason::Type reason)
{
	Super::EndPlay(reason);
	AQPDroneSubsystem* const drones = HasAuthority() && !GetBlueprintDesigner() ? AQPDroneSubsystem::Get(GetWorld()) : nullptr;
	if (drones)
	{
		RemoveAsRepresentation();
		drones->RemoveStation(this);
	}
	else if (HasAuthority() && reason == EEndPlayReason::Destroyed && IsValid(mInfo.Get()))
	{
		// The drone subsystem does not manage stations in a blueprint designer, so their info has to be destroyed here.
		mInfo->Destroy();
	}
}

void AQPBuildableDroneStation::EnsureInfoCreated()
{
	if (!IsValid(mInfo.Get()))
	{
		mInfo = GetWorld()->SpawnActor<AQPDroneStationInfo>();
	}
	mInfo->Init(this);
}

void AQPBuildableDroneStation::PostSerializedFromBlueprint(bool isBlueprintWorld)
{
	Super::PostSerializedFromBlueprint(isBlueprintWorld);
	// Resets the values that belong to the station from which the blueprint was made.
	mInfo = nullptr;
	mStationDrone = nullptr;
	mDockedDrone = nullptr;
	mRecentlyDockedDrone = nullptr;
	mDroneDockingQueue.Empty();
	mItemTransferringStage = EItemTransferringStage::ITS_NONE;
}

void AQPBuildableDroneStation::Dismantle_Implementation()
{
	Super::Dismantle_Implementation();
	AQPDroneVehicle* const drone = mDockedDrone;
	if (IsValid(drone) && drone != mStationDrone)
	{
		drone->OnDockedStationDestroyed();
	}
}

void AQPBuildableDroneStation::GetChildDismantleActors_Implementation(TArray<AActor*>& out_childDismantleActors) const
{
	Super::GetChildDismantleActors_Implementation(out_childDismantleActors);
	if (IsValid(mStationDrone.Get()))
	{
		out_childDismantleActors.AddUnique(mStationDrone);
	}
}

// Drone that has its home at this station

void AQPBuildableDroneStation::SetStationDrone(AQPDroneVehicle* drone)
{
	ListenToDrone(false);
	mStationDrone = drone;
	MarkChanged(mStationDrone);
	ListenToDrone(true);
	if (IsValid(drone))
	{
		drone->SetActorLocation(GetDroneDockingStartLocation());
		drone->SetHomeStation(this);
		mDockedDrone = drone;
		EndDockingSequence(drone, true);
	}
	else if (IsValid(mInfo.Get()))
	{
		mInfo->SetDroneStatus(EDroneStatus::EDS_NO_DRONE);
		mInfo->ClearLatestDroneTrips();
	}
}

void AQPBuildableDroneStation::ListenToDrone(bool listen)
{
	if (!IsValid(mStationDrone.Get()))
	{
		return;
	}
	mStationDrone->DroneFuelTypeChangedDelegate.RemoveDynamic(this, &AQPBuildableDroneStation::OnDroneFuelTypeChanged);
	if (listen)
	{
		mStationDrone->DroneFuelTypeChangedDelegate.AddUniqueDynamic(this, &AQPBuildableDroneStation::OnDroneFuelTypeChanged);
		OnDroneFuelTypeChanged(mStationDrone->GetActiveFuelType());
	}
}

void AQPBuildableDroneStation::OnDroneFuelTypeChanged(FQPDroneFuelType newFuelType)
{
	if (IsValid(mInfo.Get()))
	{
		mInfo->UpdateActiveDroneFuelType(newFuelType.Item);
	}
}

bool AQPBuildableDroneStation::FilterFuelClasses(TSubclassOf<UObject> itemClass, int32) const
{
	const AQPDroneVehicle* const drone = mDroneClass.GetDefaultObject();
	return drone && drone->IsValidFuelItem(itemClass.Get());
}

void AQPBuildableDroneStation::OnFuelItemAdded(TSubclassOf<UQPItemDescriptor> itemClass, int32, UQPInventoryComponent*)
{
	if (HasAuthority() && itemClass && IsValid(mInfo.Get()))
	{
		mInfo->SetLastInsertedFuelType(itemClass);
	}
}

// Name on the map, which only the server changes

void AQPBuildableDroneStation::SetActorRepresentationText(const FText& newText)
{
	mMapText = newText;
	MarkChanged(mMapText);
	UpdateRepresentation();
}

// Outline while a player is about to place a drone on the station

void AQPBuildableDroneStation::StartIsLookedAtForSnapping(AQPCharacterPlayer* byCharacter, bool isValid)
{
	if (!GetIsDismantled())
	{
		UQPOutlineComponent::ShowOutlineFor(byCharacter, this, isValid ? EOutlineColor::OC_HOLOGRAM : EOutlineColor::OC_RED);
	}
}

void AQPBuildableDroneStation::StopIsLookedAtForSnapping(AQPCharacterPlayer* byCharacter)
{
	UQPOutlineComponent::HideOutlineFor(byCharacter, this);
}
