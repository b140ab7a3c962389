#include "Vehicles/QPDroneStationInfo.h"

#include "Async/Async.h"
#include "Misc/CoreGlobals.h"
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
	DOREPLIFETIME(AQPDroneStationInfo, mPairedStation);
	DOREPLIFETIME(AQPDroneStationInfo, mConnectedStations);
	DOREPLIFETIME(AQPDroneStationInfo, mBuildingTag);
	DOREPLIFETIME(AQPDroneStationInfo, mDroneStatus);
	DOREPLIFETIME(AQPDroneStationInfo, mDroneFuelInformation);
	DOREPLIFETIME(AQPDroneStationInfo, mActiveDroneFuelType);
	DOREPLIFETIME(AQPDroneStationInfo, mLastInsertedFuelType);
	DOREPLIFETIME(AQPDroneStationInfo, mDroneTripStatistics);
}

void AQPDroneStationInfo::Init(AQPBuildableDroneStation* station)
{
	mStation = station;
	mStationClass = station->GetClass();
	mStationLocation = station->GetActorLocation();
}

void AQPDroneStationInfo::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	if (!IsValid(mStation.Get()))
	{
		Destroy();
		return;
	}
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

// Its partner.

void AQPDroneStationInfo::JoinPartner()
{
	if (IsValid(mPairedStation.Get()))
	{
		mPairedStation->mConnectedStations.AddUnique(this);
		mPairedStation->OnDestroyed.AddUniqueDynamic(this, &AQPDroneStationInfo::OnPairedStationDestroyed);
	}
}

void AQPDroneStationInfo::LeavePartner()
{
	if (IsValid(mPairedStation.Get()))
	{
		mPairedStation->mConnectedStations.Remove(this);
		mPairedStation->OnDestroyed.RemoveDynamic(this, &AQPDroneStationInfo::OnPairedStationDestroyed);
	}
}

void AQPDroneStationInfo::PairStation(AQPDroneStationInfo* otherStation)
{
	if (HasAuthority() && otherStation != mPairedStation && otherStation != this)
	{
		LeavePartner();
		mPairedStation = otherStation;
		OnPairedStationUpdate();
	}
}

void AQPDroneStationInfo::OnPairedStationDestroyed(AActor*)
{
	mPairedStation = nullptr;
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
	UpdateDroneFuelInformation();
}

// Its drone.

void AQPDroneStationInfo::SetDroneStatus(EDroneStatus status)
{
	if (status != mDroneStatus)
	{
		mDroneStatus = status;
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
		OnRep_ActiveDroneFuelType();
	}
}

TArray<FQPDroneFuelType> AQPDroneStationInfo::GetDroneFuelTypes() const
{
	const AQPBuildableDroneStation* const port = mStationClass.GetDefaultObject();
	const AQPDroneVehicle* const drone = port ? port->GetDroneClass().GetDefaultObject() : nullptr;
	return drone ? drone->GetDroneFuelTypes() : TArray<FQPDroneFuelType>();
}
