#include "Vehicles/QPDroneStationInfo.h"

#include "Async/Async.h"
#include "Misc/CoreGlobals.h"
#include "Net/Core/PushModel/PushModel.h"
#include "Net/Replication.h"
#include "VarnholtLog.h"
#include "Vehicles/QPBuildableDroneStation.h"
#include "Vehicles/QPDroneSubsystem.h"
#include "Vehicles/QPDroneVehicle.h"

AQPDroneStationInfo::AQPDroneStationInfo()
{
	bReplicates = true;
	bAlwaysRelevant = true;
}

void AQPDroneStationInfo::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(AQPDroneStationInfo, mStationLocation, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(AQPDroneStationInfo, mStationClass, COND_InitialOnly);
	const FDoRepLifetimeParams pushed{.bIsPushBased = true};
	DOREPLIFETIME_WITH_PARAMS(AQPDroneStationInfo, mPairedStation, pushed);
	DOREPLIFETIME_WITH_PARAMS(AQPDroneStationInfo, mConnectedStations, pushed);
	DOREPLIFETIME_WITH_PARAMS(AQPDroneStationInfo, mBuildingTag, pushed);
	DOREPLIFETIME_WITH_PARAMS(AQPDroneStationInfo, mDroneStatus, pushed);
	DOREPLIFETIME_WITH_PARAMS(AQPDroneStationInfo, mDroneFuelInformation, pushed);
	DOREPLIFETIME_WITH_PARAMS(AQPDroneStationInfo, mActiveDroneFuelType, pushed);
	DOREPLIFETIME_WITH_PARAMS(AQPDroneStationInfo, mLastInsertedFuelType, pushed);
	DOREPLIFETIME_WITH_PARAMS(AQPDroneStationInfo, mDroneTripStatistics, pushed);
}

void AQPDroneStationInfo::Init(AQPBuildableDroneStation* station)
{
	mStation = station;
	mStationClass = station->GetClass();
	mStationLocation = station->GetActorLocation();
}

void AQPDroneStationInfo::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	// Older versions saved two infos for stations from blueprints. Destroys the unused one.
	if (!IsValid(mStation.Get()) || (mStation->GetInfo() && mStation->GetInfo() != this))
	{
		Destroy();
		return;
	}
	// Needed before any station begins play, because stations then calculate the fuel for trips to their partners.
	Init(mStation);
	JoinPartner();
	UpdateDroneTripStatistics();
}

void AQPDroneStationInfo::EndPlay(const EEndPlayReason::Type reason)
{
	if (HasAuthority())
	{
		LeavePartner();
	}
	Super::EndPlay(reason);
}

void AQPDroneStationInfo::SetBuildingTag_Implementation(const FString& buildingTag)
{
	AQPDroneSubsystem* const drones = HasAuthority() ? AQPDroneSubsystem::Get(GetWorld()) : nullptr;
	if (drones)
	{
		drones->SetStationName(this, buildingTag);
	}
}

void AQPDroneStationInfo::SetName(const FString& name)
{
	mBuildingTag = name;
	MARK_PROPERTY_DIRTY_FROM_NAME(AQPDroneStationInfo, mBuildingTag, this);
}

// Paired station

void AQPDroneStationInfo::JoinPartner()
{
	if (IsValid(mPairedStation.Get()))
	{
		mPairedStation->mConnectedStations.AddUnique(this);
		MARK_PROPERTY_DIRTY_FROM_NAME(AQPDroneStationInfo, mConnectedStations, mPairedStation.Get());
		mPairedStation->OnDestroyed.AddUniqueDynamic(this, &AQPDroneStationInfo::OnPairedStationDestroyed);
	}
}

void AQPDroneStationInfo::LeavePartner()
{
	if (IsValid(mPairedStation.Get()))
	{
		mPairedStation->mConnectedStations.Remove(this);
		MARK_PROPERTY_DIRTY_FROM_NAME(AQPDroneStationInfo, mConnectedStations, mPairedStation.Get());
		mPairedStation->OnDestroyed.RemoveDynamic(this, &AQPDroneStationInfo::OnPairedStationDestroyed);
	}
}

void AQPDroneStationInfo::PairStation(AQPDroneStationInfo* otherStation)
{
	if (HasAuthority() && otherStation != mPairedStation && otherStation != this)
	{
		LeavePartner();
		mPairedStation = otherStation;
		MARK_PROPERTY_DIRTY_FROM_NAME(AQPDroneStationInfo, mPairedStation, this);
		OnPairedStationUpdate();
	}
}

void AQPDroneStationInfo::OnPairedStationDestroyed(AActor*)
{
	mPairedStation = nullptr;
	MARK_PROPERTY_DIRTY_FROM_NAME(AQPDroneStationInfo, mPairedStation, this);
	OnPairedStationUpdate();
}

void AQPDroneStationInfo::OnPairedStationUpdate_Implementation()
{
	if (!HasAuthority())
	{
		return;
	}
	ClearLatestDroneTrips();
	if (IsValid(mPairedStation.Get()))
	{
		UE_LOG(LogDroneStation, Log, TEXT("%s - Paired with station: %s"), *GetName(), *mPairedStation->GetName());
		JoinPartner();
		AQPDroneVehicle* const drone = IsValid(mStation.Get()) ? mStation->GetStationDrone() : nullptr;
		if (IsValid(drone))
		{
			drone->NotifyPairedStationUpdated(mPairedStation->GetStation());
		}
	}
	else if (mDroneStatus == EDroneStatus::EDS_NOT_ENOUGH_FUEL)
	{
		// Without a paired station, the drone stays at home and needs no fuel.
		SetDroneStatus(EDroneStatus::EDS_DOCKED);
	}
	UpdateDroneFuelInformation();
}

// Drone and fuel

void AQPDroneStationInfo::SetDroneStatus(EDroneStatus status)
{
	if (status != mDroneStatus)
	{
		mDroneStatus = status;
		MARK_PROPERTY_DIRTY_FROM_NAME(AQPDroneStationInfo, mDroneStatus, this);
		OnRep_DroneStatus();
	}
}

void AQPDroneStationInfo::OnRep_DroneStatus()
{
	if (IsInGameThread())
	{
		DroneStatusChangedDelegate.Broadcast(mDroneStatus);
		return;
	}
	AsyncTask(ENamedThreads::GameThread,
		[info = TWeakObjectPtr<AQPDroneStationInfo>(this)]
		{
			if (info.IsValid())
			{
				info->OnRep_DroneStatus();
			}
		});
}

void AQPDroneStationInfo::UpdateActiveDroneFuelType(TSubclassOf<UQPItemDescriptor> fuel)
{
	if (HasAuthority())
	{
		mActiveDroneFuelType = fuel;
		MARK_PROPERTY_DIRTY_FROM_NAME(AQPDroneStationInfo, mActiveDroneFuelType, this);
		OnRep_ActiveDroneFuelType();
	}
}

void AQPDroneStationInfo::SetLastInsertedFuelType(TSubclassOf<UQPItemDescriptor> fuel)
{
	mLastInsertedFuelType = fuel;
	MARK_PROPERTY_DIRTY_FROM_NAME(AQPDroneStationInfo, mLastInsertedFuelType, this);
}

TArray<FQPDroneFuelType> AQPDroneStationInfo::GetDroneFuelTypes() const
{
	const AQPBuildableDroneStation* const port = mStationClass.GetDefaultObject();
	const AQPDroneVehicle* const drone = port ? port->GetDroneClass().GetDefaultObject() : nullptr;
	return drone ? drone->GetDroneFuelTypes() : TArray<FQPDroneFuelType>();
}
