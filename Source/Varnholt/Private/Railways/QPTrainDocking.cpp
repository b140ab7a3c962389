// Docking at stations

#include "Engine/World.h"
#include "Railways/QPBuildableRailroadStation.h"
#include "Railways/QPLocomotive.h"
#include "Railways/QPRailroadSubsystem.h"
#include "Railways/QPRailroadTimeTable.h"
#include "Railways/QPRailroadTrackConnectionComponent.h"
#include "Railways/QPRailroadVehicleMovementComponent.h"
#include "Railways/QPTrain.h"
#include "Railways/TrainConstants.h"
#include "VarnholtLog.h"

void AQPTrain::SetDockingState(ETrainDockingState state)
{
	if (Exchange(mDockingState, state) != state)
	{
		mOnDockingStateChanged.Broadcast(state);
		ForceNetUpdate();
	}
}

void AQPTrain::UpdateReadyToDock()
{
	if (IsDocked())
	{
		return;
	}
	const UQPRailroadTrackConnectionComponent* const connection = mAtcData.CurrentConnection.Get();
	const AQPBuildableRailroadStation* const station = connection ? connection->GetStation() : nullptr;
	const bool isReady =
		IsValid(station) && station->CanDock(mMultipleUnitMaster) && mAtcData.Speed < TrainConstants::DOCK_SPEED &&
		FMath::Abs(mAtcData.CurrentConnectionDistance - TrainConstants::DOCK_STOP_OFFSET) < TrainConstants::DOCK_DISTANCE;
	SetDockingState(isReady ? ETrainDockingState::TDS_ReadyToDock : ETrainDockingState::TDS_None);
}

void AQPTrain::Dock()
{
	const UQPRailroadTrackConnectionComponent* const connection = mAtcData.CurrentConnection.Get();
	const TCHAR* const refusal = !HasAuthority() ? TEXT("%s::Dock, must be called on server.")
								 : mDockingState != ETrainDockingState::TDS_ReadyToDock
									 ? TEXT("%s::Dock, called on a train that is not ready to dock.")
								 : !connection          ? TEXT("%s::Dock, next connection in the ATC is invalid.")
								 : !mMultipleUnitMaster ? TEXT("%s::Dock, multiple unit master is invalid.")
														: nullptr;
	if (refusal)
	{
		UE_LOG(LogRailroad, Warning, TEXT("%s"), *FString::Printf(refusal, *GetName()));
		return;
	}
	AQPBuildableRailroadStation* const station = connection->GetStation();
	if (!station)
	{
		return;
	}
	const float offset = TrainConstants::DOCK_STOP_OFFSET - mAtcData.CurrentConnectionDistance;
	mAtcData.ClearPath();
	if (HasTimeTable())
	{
		TimeTable->IncrementCurrentStop();
	}
	if (!station->StartDocking(mMultipleUnitMaster, offset))
	{
		GotoSelfDrivingState(ESelfDrivingLocomotiveState::SDLS_Idle);
	}
}

void AQPTrain::OnDocked(AQPBuildableRailroadStation* station)
{
	SetDockingState(ETrainDockingState::TDS_Docked);
	mDockedAtStation = station;
	GotoSelfDrivingState(ESelfDrivingLocomotiveState::SDLS_Docking);
}

void AQPTrain::OnDockingComplete()
{
	SetDockingState(ETrainDockingState::TDS_None);
	mDockedAtStation = nullptr;
	GotoSelfDrivingState(ESelfDrivingLocomotiveState::SDLS_DockingCompleted);
}

void AQPTrain::CancelDockingSequence()
{
	if (mDockedAtStation)
	{
		mDockedAtStation->CancelDockingSequence();
	}
}

bool AQPTrain::IsDockingCancelRequested() const
{
	return mDockedAtStation && mDockedAtStation->IsDockingCancelled();
}

void AQPTrain::GetDockingRuleSetForCurrentStop(FTrainDockingRuleSet& out_ruleSet) const
{
	if (TimeTable)
	{
		const int32 current = TimeTable->GetCurrentStop();
		out_ruleSet = TimeTable->GetDockingRuleSetForStop(current > 0 ? current - 1 : TimeTable->GetNumStops() - 1);
	}
}

void AQPTrain::Cheat_Teleport(AQPBuildableRailroadStation* station)
{
	FRailroadTrackPosition position = station ? station->GetTrackPosition() : FRailroadTrackPosition::InvalidTrackPosition;
	if (!position.IsValid() || !Cast<AQPLocomotive>(FirstVehicle.Get()))
	{
		return;
	}
	float distance = TrainConstants::DOCK_STOP_OFFSET;
	for (AQPRailroadVehicle* vehicle = FirstVehicle; vehicle; vehicle = vehicle->GetVehicleBehind())
	{
		float moved = 0;
		AQPRailroadSubsystem::MoveTrackPosition(position, -distance, moved);
		FRailroadTrackPosition place = position;
		place.Forward *= vehicle->IsOrientationReversed() ? -1.f : 1.f;
		vehicle->SetTrackPosition(place);
		vehicle->GetRailroadVehicleMovementComponent()->MoveVehicle(GetWorld()->GetDeltaSeconds(), place);
		const AQPRailroadVehicle* const next = vehicle->GetVehicleBehind();
		distance = next ? AQPRailroadSubsystem::GetCouplingDistance(vehicle->GetLength(), next->GetLength()) : 0.f;
	}
	mSimulationData.Velocity = 0;
	mAtcData.ClearPath();
}
