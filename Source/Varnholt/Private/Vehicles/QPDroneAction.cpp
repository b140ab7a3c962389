#include "Vehicles/QPDroneAction.h"

#include "Environment/QPWorldGridSubsystem.h"
#include "Vehicles/QPBuildableDroneStation.h"
#include "Vehicles/QPDroneMovementComponent.h"
#include "Vehicles/QPDroneVehicle.h"

// Flight between locations

FDroneAction_TraversePath::FDroneAction_TraversePath(TArray<FVector> path, EDroneFlyingMode flyingMode)
	: mPath(MoveTemp(path)), mFlyingMode(flyingMode)
{
}

void FDroneAction_TraversePath::Begin(AQPDroneVehicle& drone)
{
	mIsThere = false;
	drone.GetDroneMovementComponent()->FollowPath(mPath, mFlyingMode);
}

bool FDroneAction_TraversePath::OnPairedStationChanged(const AQPDroneVehicle& drone, AQPBuildableDroneStation*)
{
	return drone.GetCurrentDestinationStation() != drone.GetHomeStation();
}

void FDroneAction_TraversePath::FixLoadedValues()
{
	mPath.RemoveAll([](const FVector& point) { return point.ContainsNaN(); });
}

FDroneAction_MoveToLocation::FDroneAction_MoveToLocation(const FVector& location, EDroneFlyingMode flyingMode)
	: FDroneAction_TraversePath({location}, flyingMode)
{
}

void FDroneAction_MoveToLocation::Begin(AQPDroneVehicle& drone)
{
	if (!mPath.IsEmpty())
	{
		// Uses MoveToLocation instead of FollowPath, so that the drone slows down before the destination.
		drone.GetDroneMovementComponent()->MoveToLocation(mPath[0], mFlyingMode);
	}
}

// Actions at a drone station

void FDroneAction_AtStation::Begin(AQPDroneVehicle& drone)
{
	FDroneAction_Timed::Begin(drone);
	if (const AQPBuildableDroneStation* const station = mStation.Get())
	{
		drone.SetActorLocationAndRotation(
			station->GetDroneDockingStartLocation(), FRotator(0, station->GetActorRotation().Yaw, 0));
	}
}

FDroneAction_TakeoffSequence::FDroneAction_TakeoffSequence(AQPBuildableDroneStation* station)
{
	mStation = station;
}

void FDroneAction_TakeoffSequence::Begin(AQPDroneVehicle& drone)
{
	FDroneAction_AtStation::Begin(drone);
	drone.StartTakeoffSequence(mStation.Get());
}

float FDroneAction_TakeoffSequence::GetActionDuration(const AQPDroneVehicle& drone) const
{
	return drone.GetTakeoffSequenceDuration();
}

bool FDroneAction_TakeoffSequence::OnPairedStationChanged(const AQPDroneVehicle& drone, AQPBuildableDroneStation* station)
{
	if (mStation == drone.GetHomeStation())
	{
		mNewTravelDestination = station;
		mHasNewPairedStation = true;
	}
	return false;
}

void FDroneAction_TakeoffSequence::End(AQPDroneVehicle& drone)
{
	AQPBuildableDroneStation* const station = mStation.Get();
	if (!mHasNewPairedStation)
	{
		drone.EndTakeoffSequence(station);
	}
	else if (drone.PrepareTripFromDockedStation(mNewTravelDestination.Get()))
	{
		drone.EndTakeoffSequence(station);
		drone.TravelToStation(mNewTravelDestination.Get(), true);
	}
	else
	{
		drone.ClearTrip();
		drone.ClearAllActions();
		drone.AddAction(FDroneAction_DockingSequence(station, false));
	}
}

FDroneAction_DockingSequence::FDroneAction_DockingSequence(AQPBuildableDroneStation* station, bool shouldTransferItems)
	: mShouldTransferItems(shouldTransferItems)
{
	mStation = station;
}

void FDroneAction_DockingSequence::Begin(AQPDroneVehicle& drone)
{
	FDroneAction_AtStation::Begin(drone);
	drone.StartDockingSequence(mStation.Get());
}

float FDroneAction_DockingSequence::GetActionDuration(const AQPDroneVehicle& drone) const
{
	return drone.GetDockingSequenceDuration();
}

void FDroneAction_DockingSequence::End(AQPDroneVehicle& drone)
{
	drone.EndDockingSequence(mStation.Get(), mShouldTransferItems);
}

void FDroneAction_TravelStartSequence::Begin(AQPDroneVehicle& drone)
{
	FDroneAction_Timed::Begin(drone);
	drone.StartTravelStartSequence();
}

float FDroneAction_TravelStartSequence::GetActionDuration(const AQPDroneVehicle& drone) const
{
	return drone.GetTravelStartSequenceDuration();
}

void FDroneAction_TravelStartSequence::End(AQPDroneVehicle& drone)
{
	drone.EndTravelStartSequence();
}

// Waiting for a free landing pad

FDroneAction_RequestDocking::FDroneAction_RequestDocking(AQPBuildableDroneStation* station, bool shouldTransferItems)
	: mStation(station), mShouldTransferItems(shouldTransferItems)
{
}

void FDroneAction_RequestDocking::Begin(AQPDroneVehicle& drone)
{
	AQPBuildableDroneStation* const station = mStation.Get();
	if (!station)
	{
		return;
	}
	if (IsQueueing())
	{
		if (!station->IsDroneInQueue(&drone))
		{
			mQueuePosition = station->RequestDocking(&drone);
		}
		MoveToDesignatedQueuePosition(drone);
	}
	else if (mCurrentState == EDroneDockingRequestState::SDescendToDockingLocation)
	{
		Descend(drone);
	}
	else
	{
		MoveToStationAirLocation(drone);
	}
}

void FDroneAction_RequestDocking::Tick(AQPDroneVehicle& drone, float deltaSeconds)
{
	mTotalQueueTime += deltaSeconds;
	if (IsQueueing())
	{
		MoveToDesignatedQueuePosition(drone);
	}
}

/** Returns a location above the landing pad that is higher than all obstacles around it. */
static FVector GetAirLocation(const AQPBuildableDroneStation& station)
{
	FVector place = station.GetDroneDockingStartLocation();
	if (const AQPWorldGridSubsystem* const grid = AQPWorldGridSubsystem::Get(&station))
	{
		place.Z = FMath::Max(place.Z, double(grid->GetCellElevationFromWorldLocation(place)));
	}
	return place;
}

void FDroneAction_RequestDocking::MoveToDesignatedQueuePosition(AQPDroneVehicle& drone) const
{
	const AQPBuildableDroneStation& station = *mStation;
	const int32 position = FMath::Max(mQueuePosition, 0);
	const double radius =
		FMath::Max(station.GetDroneQueueRadius() + float(position) * station.GetDroneQueueSeparationRadius(), 1.f);
	const double angle = mTotalQueueTime * FMath::Max(drone.GetSpeedFlying(), 1.f) / radius;
	const FVector offset(
		radius * FMath::Cos(angle), radius * FMath::Sin(angle), position * station.GetDroneQueueVerticalSeparation());
	drone.GetDroneMovementComponent()->MoveToLocation(GetAirLocation(station) + offset,
		mCurrentState == EDroneDockingRequestState::STravelToQueueLocation ? EDroneFlyingMode::DFM_Travel
																		   : EDroneFlyingMode::DFM_Flying);
}

void FDroneAction_RequestDocking::OnBeginDocking(AQPDroneVehicle& drone)
{
	if (mStation.IsValid() && IsQueueing())
	{
		mCurrentState = mCurrentState == EDroneDockingRequestState::STravelToQueueLocation
							? EDroneDockingRequestState::STravelToDockingAirLocation
							: EDroneDockingRequestState::SFlyToDockingAirLocation;
		MoveToStationAirLocation(drone);
	}
}

void FDroneAction_RequestDocking::MoveToStationAirLocation(AQPDroneVehicle& drone) const
{
	drone.GetDroneMovementComponent()->MoveToLocation(GetAirLocation(*mStation),
		mCurrentState == EDroneDockingRequestState::STravelToDockingAirLocation ? EDroneFlyingMode::DFM_Travel
																				: EDroneFlyingMode::DFM_Flying,
		mStation->GetActorForwardVector());
}

void FDroneAction_RequestDocking::Descend(AQPDroneVehicle& drone) const
{
	drone.GetDroneMovementComponent()->MoveToLocation(
		mStation->GetDroneDockingStartLocation(), EDroneFlyingMode::DFM_Flying, mStation->GetActorForwardVector());
}

void FDroneAction_RequestDocking::OnDestinationReached(AQPDroneVehicle& drone)
{
	if (!mStation.IsValid())
	{
		return;
	}
	switch (mCurrentState)
	{
	case EDroneDockingRequestState::STravelToQueueLocation:
		mCurrentState = EDroneDockingRequestState::SFlyToQueueLocation;
		break;
	case EDroneDockingRequestState::STravelToDockingAirLocation:
	case EDroneDockingRequestState::SFlyToDockingAirLocation:
		mCurrentState = EDroneDockingRequestState::SDescendToDockingLocation;
		Descend(drone);
		break;
	case EDroneDockingRequestState::SDescendToDockingLocation:
		mIsDone = true;
		break;
	default:
		break;
	}
}

void FDroneAction_RequestDocking::End(AQPDroneVehicle& drone)
{
	if (AQPBuildableDroneStation* const station = mStation.Get())
	{
		drone.AddAction(FDroneAction_DockingSequence(station, mShouldTransferItems));
	}
	else
	{
		drone.ReturnHome();
	}
}
