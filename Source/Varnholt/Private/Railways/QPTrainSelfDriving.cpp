// Self-driving along the time table

#include "Engine/World.h"
#include "Railways/QPBuildableRailroadStation.h"
#include "Railways/QPBuildableRailroadTrack.h"
#include "Railways/QPLocomotive.h"
#include "Railways/QPLocomotiveMovementComponent.h"
#include "Railways/QPRailroadSubsystem.h"
#include "Railways/QPRailroadTimeTable.h"
#include "Railways/QPRailroadTrackConnectionComponent.h"
#include "Railways/QPTrain.h"
#include "Railways/QPTrainScheduler.h"
#include "Railways/QPTrainStationIdentifier.h"
#include "Railways/RailroadNavigation.h"
#include "Railways/TrainConstants.h"
#include "VarnholtLog.h"

using EError = ESelfDrivingLocomotiveError;

void AQPTrain::GotoSelfDrivingState(ESelfDrivingLocomotiveState state)
{
	UE_LOG(LogRailroad, Log, TEXT("Train '%s' is changing state from '%s' to '%s'"), *mTrainName.ToString(),
		*StaticEnum<ESelfDrivingLocomotiveState>()->GetDisplayNameTextByValue(int64(mSelfDrivingData.State)).ToString(),
		*StaticEnum<ESelfDrivingLocomotiveState>()->GetDisplayNameTextByValue(int64(state)).ToString());
	mSelfDrivingData.State = state;
}

void AQPTrain::TickSelfDriving(float dt)
{
	EError error = EError::SDLE_NoError;
	switch (mSelfDrivingData.State)
	{
	case ESelfDrivingLocomotiveState::SDLS_Idle:
		error = TickSelfDriving_Idle();
		break;
	case ESelfDrivingLocomotiveState::SDLS_FollowPath:
		error = TickSelfDriving_FollowPath();
		break;
	case ESelfDrivingLocomotiveState::SDLS_Docking:
		// The station controls the train.
		break;
	case ESelfDrivingLocomotiveState::SDLS_DockingCompleted:
		if (mMultipleUnitMaster)
		{
			mMultipleUnitMaster->NetMulticast_HonkShort();
		}
		GotoSelfDrivingState(ESelfDrivingLocomotiveState::SDLS_Idle);
		break;
	}
	ReportSelfDrivingError(error);
}

AQPBuildableRailroadStation* AQPTrain::GetNextStation() const
{
	const AQPTrainStationIdentifier* const identifier = TimeTable ? TimeTable->GetNextStation() : nullptr;
	return identifier ? identifier->GetStation() : nullptr;
}

// Idle state: the train stands, or has no path

EError AQPTrain::TickSelfDriving_Idle()
{
	EError error = EError::SDLE_NoError;
	if (!HasTimeTable())
	{
		error = EError::SDLE_NoTimeTable;
	}
	else if (!TimeTable->GetNextStation())
	{
		error = EError::SDLE_InvalidNextStop;
	}
	else
	{
		if (!mAtcData.HasPath())
		{
			if (!IsTimeToSearch())
			{
				// Without a new search, the error stays the same.
				error = mSelfDrivingError;
			}
			else if (!FindPath(GetNextStation(), true))
			{
				error = mAtcData.PathFindFailure == 1   ? EError::SDLE_StationUnreachable
						: mAtcData.PathFindFailure == 2 ? EError::SDLE_StationUnreachableWithSignals
														: EError::SDLE_NoPath;
			}
		}
		if (mMultipleUnitMaster && mAtcData.HasPath())
		{
			GotoSelfDrivingState(ESelfDrivingLocomotiveState::SDLS_FollowPath);
			return EError::SDLE_NoError;
		}
	}
	if (mMultipleUnitMaster)
	{
		mMultipleUnitMaster->GetLocomotiveMovementComponent()->SetEmergencyBrake();
	}
	return error;
}

bool AQPTrain::IsTimeToSearch()
{
	constexpr float SecondsBetweenSearches = 2;
	const double time = GetWorld()->GetTimeSeconds();
	const bool isDue =
		mSelfDrivingData.LastPathFindTime == 0 || time - mSelfDrivingData.LastPathFindTime > SecondsBetweenSearches;
	if (!isDue || !AQPRailroadSubsystem::Get(GetWorld())->CanSearchPath())
	{
		return false;
	}
	mSelfDrivingData.LastPathFindTime = time;
	return true;
}

bool AQPTrain::FindPath(AQPBuildableRailroadStation* station, bool retryIgnoringSignals)
{
	mAtcData.PathFindFailure = 0;
	TArray<AQPLocomotive*, TInlineAllocator<2>> candidates;
	for (AQPRailroadVehicle* const vehicle : {FirstVehicle.Get(), LastVehicle.Get()})
	{
		// A locomotive can lead the train only if nothing is coupled to its front.
		AQPLocomotive* const locomotive = Cast<AQPLocomotive>(vehicle);
		if (locomotive && !locomotive->IsCoupledAt(ERailroadVehicleCoupler::RVC_FRONT))
		{
			candidates.AddUnique(locomotive);
		}
	}
	FRailroadPathFindingResult best;
	for (const AQPLocomotive* const locomotive : candidates)
	{
		const FRailroadPathFindingResult found = FRailroadNavigation::FindPathSync(locomotive, station);
		if (found.Result == ERailroadPathFindingResult::RPFR_Success &&
			(!best.Path || found.Path->PathPoints[0].Distance < best.Path->PathPoints[0].Distance))
		{
			best = found;
		}
	}
	if (mAtcData.SetPath(best))
	{
		SetMultipleUnitMaster(best.Locomotive.Get(), true);
		return true;
	}
	if (retryIgnoringSignals)
	{
		const bool isBarred = candidates.ContainsByPredicate(
			[station](const AQPLocomotive* locomotive)
			{
				return FRailroadNavigation::FindPathSync(locomotive, station, {.bIgnoreSignals = true}).Result ==
					   ERailroadPathFindingResult::RPFR_Success;
			});
		mAtcData.PathFindFailure = isBarred ? 2 : 1;
	}
	return false;
}

// Following a path

EError AQPTrain::TickSelfDriving_FollowPath()
{
	FTrainAtcData& atc = mAtcData;
	if (!mMultipleUnitMaster || !atc.HasPath())
	{
		atc.ClearPath();
		GotoSelfDrivingState(ESelfDrivingLocomotiveState::SDLS_Idle);
		return EError::SDLE_NoError;
	}
	AQPBuildableRailroadStation* const station = GetNextStation();
	const bool isOldWay = atc.IsPathAbandoned || (HasTimeTable() && station != atc.Path->DestinationStation.Get());
	if (isOldWay && !(station && FindDetour(station)))
	{
		atc.IsPathAbandoned = true;
		if (atc.Speed < TrainConstants::KMH)
		{
			atc.ClearPath();
			GotoSelfDrivingState(ESelfDrivingLocomotiveState::SDLS_Idle);
			return EError::SDLE_NoError;
		}
	}

	EError error = EError::SDLE_NoError;
	const FTrainAtcData::FRestrictiveSignal& next = atc.NextRestrictiveSignal;
	const bool isNextHere = next.Connection.IsValid() && next.Connection == atc.CurrentConnection;
	const bool isCaught = isNextHere && next.StopOffset + TrainConstants::CATCH_DISTANCE > next.Distance;
	mSimulationData.CatchStopOffset = isCaught ? next.StopOffset : -1.f;

	constexpr float Creeping = 5 * TrainConstants::KMH;
	if (next.Connection.IsValid() && next.Aspect == ERailroadSignalAspect::RSA_Stop && atc.Speed < Creeping)
	{
		mSelfDrivingData.TimeWaitingAtSignal += GetWorld()->GetDeltaSeconds();
		error = mSelfDrivingData.TimeWaitingAtSignal > mLongWaitAtSignalThreshold ? EError::SDLE_LongWaitAtSignal
																				  : EError::SDLE_NoError;
	}
	else
	{
		mSelfDrivingData.TimeWaitingAtSignal = 0;
	}

	UQPLocomotiveMovementComponent* const movement = mMultipleUnitMaster->GetLocomotiveMovementComponent();
	if (mDockingState == ETrainDockingState::TDS_ReadyToDock && isNextHere && next.Aspect == ERailroadSignalAspect::RSA_Dock)
	{
		movement->SetReverserInput(0);
		movement->SetThrottleInput(0);
		movement->SetAirBrakeInput(1);
		Dock();
		return error;
	}
	SetSwitchAhead();
	ChooseSpeed();
	return error;
}

bool AQPTrain::FindDetour(AQPBuildableRailroadStation* station)
{
	if (!IsTimeToSearch())
	{
		return false;
	}
	const FRailroadPathFindingResult found = FRailroadNavigation::FindPathSync(mMultipleUnitMaster, station);
	if (found.Result != ERailroadPathFindingResult::RPFR_Success)
	{
		return false;
	}
	TArray<FRailroadPathPoint>& points = mAtcData.Path->PathPoints;
	const TArray<FRailroadPathPoint>& newPoints = found.Path->PathPoints;
	const int32 current = mAtcData.CurrentPathSegment;
	const int32 lastApproved = AQPRailroadSubsystem::Get(GetWorld())->GetTrainScheduler()->GetLastApprovedSegment(this);
	float distance = mAtcData.CurrentConnectionDistance;
	for (int32 index = 0; current + index <= lastApproved || distance < mAtcData.BrakeDistance; ++index)
	{
		if (!points.IsValidIndex(current + index) || !newPoints.IsValidIndex(index) ||
			points[current + index].TrackConnection != newPoints[index].TrackConnection)
		{
			return false;
		}
		const UQPRailroadTrackConnectionComponent* const next =
			newPoints.IsValidIndex(index + 1) ? newPoints[index + 1].TrackConnection.Get() : nullptr;
		distance += next ? next->GetTrack()->GetLength() : 0.f;
	}
	// Keeps the path object, because reservations refer to it.
	points.SetNum(current);
	points.Append(newPoints);
	mAtcData.Path->DestinationStation = station;
	mAtcData.IsPathAbandoned = false;
	mAtcData.OnTracksChanged();
	return true;
}

void AQPTrain::SetSwitchAhead()
{
	UQPRailroadTrackConnectionComponent* const connection = mAtcData.CurrentConnection.Get();
	const TArray<FRailroadPathPoint>& points = mAtcData.Path->PathPoints;
	const int32 nextSegment = mAtcData.CurrentPathSegment + 1;
	const UQPRailroadTrackConnectionComponent* const next =
		points.IsValidIndex(nextSegment) ? points[nextSegment].TrackConnection.Get() : nullptr;
	if (connection && next && connection->IsFacingSwitch() && connection->IsSwitchClear())
	{
		const int32 position = connection->GetSwitchPositionForTrack(next->GetTrack());
		if (position != INDEX_NONE)
		{
			connection->SetSwitchPosition(position);
		}
	}
}

void AQPTrain::ChooseSpeed()
{
	const FTrainAtcData& atc = mAtcData;
	UQPLocomotiveMovementComponent* const movement = mMultipleUnitMaster->GetLocomotiveMovementComponent();
	movement->SetReverserInput(1);
	if (atc.TargetSpeed <= 1e-8f)
	{
		movement->SetEmergencyBrake();
		return;
	}
	int8& adjustment = mSelfDrivingData.SpeedAdjustment;
	adjustment = atc.Speed < atc.TargetSpeed - TrainConstants::KMH   ? int8(1)
				 : atc.Speed > atc.TargetSpeed + TrainConstants::KMH ? int8(-1)
																	 : adjustment;

	// Uses the steeper of two slopes: the one below the train, and the one ahead.
	const float slopeHere = mSimulationData.GradientForce * movement->GetOrientation();
	const float slopeAhead = mSimulationData.GravitationalForce * atc.NextRestrictiveSignal.Grade;
	const float slope = FMath::Abs(slopeHere) > FMath::Abs(slopeAhead) ? slopeHere : slopeAhead;
	const auto getShare = [&](float force, float mostForce) { return mostForce > 0.0001f ? force / mostForce : 0.f; };
	if (adjustment > 0)
	{
		constexpr float WayToGainSpeed = 5000;
		movement->SetAirBrakeInput(0);
		const float acceleration = CalcTargetAcceleration(atc.Speed, atc.TargetSpeed, WayToGainSpeed);
		// The forces of the slopes are positive downhill. Ignores a descent ahead, because it does not help yet.
		const float pull = FMath::Min(slope, slopeHere);
		movement->SetThrottleInput(getShare(acceleration * mConsistData.Mass - pull, mConsistData.MaxTractiveEffort));
	}
	else if (adjustment < 0)
	{
		constexpr float WayToLoseSpeed = 100;
		const float deceleration = CalcTargetDeceleration(atc.Speed, atc.TargetSpeed, WayToLoseSpeed);
		const float brake = getShare(deceleration * mConsistData.Mass + slope, mConsistData.MaxAirBrakingEffort);
		movement->SetThrottleInput(brake);
		movement->SetAirBrakeInput(brake);
	}
}
