#include "Vehicles/QPBuildableDockingStation.h"
#include "Vehicles/QPDockingStationInfo.h"
#include "Vehicles/QPDrivingTargetList.h"
#include "Vehicles/QPSplinePathMovementComponent.h"
#include "Vehicles/QPTargetPoint.h"
#include "Vehicles/QPWheeledVehicle.h"
#include "Vehicles/QPWheeledVehicleInfo.h"

// Claims of a truck on its route (server only). The truck claims the point where it stands and its target. If the target lies on a
// crossing, the truck also claims the points after the target. The truck is blocked until it has claimed all of them.

/** Seconds that a truck is blocked before other trucks, which have waited for less time, give way to it. */
static constexpr float Patience = 10.f;

void UQPSplinePathMovementComponent::Claim(AQPTargetPoint* target, bool atPoint)
{
	target->Claim(GetInfo(), atPoint);
	mClaimedTargets.AddUnique(target);
}

bool UQPSplinePathMovementComponent::TryClaim(AQPTargetPoint* target, bool atPoint)
{
	mBlockingVehicles.Reset();
	const bool isClaimed = target->TryClaim(GetInfo(), mBlockingVehicles, atPoint);
	if (isClaimed)
	{
		mClaimedTargets.AddUnique(target);
	}
	return isClaimed;
}

void UQPSplinePathMovementComponent::ReleaseClaims()
{
	for (const TWeakObjectPtr<AQPTargetPoint>& held : mClaimedTargets)
	{
		if (held.IsValid())
		{
			held->Unclaim(GetInfo());
		}
	}
	mClaimedTargets.Reset();
	if (mBlockedTime > 0.f && IsValid(mTarget.Get()))
	{
		for (AQPTargetPoint* const target : FindWayThrough(mTarget, mPreviousTarget))
		{
			target->SetIsWaiting(GetInfo(), false);
		}
	}
	mBlockedTime = 0.f;
}

void UQPSplinePathMovementComponent::TryClaimTarget()
{
	if (!IsValid(mTarget.Get()))
	{
		return;
	}
	mBlockingVehicles.Reset();
	const FWay way = FindWayThrough(mTarget, mPreviousTarget);
	const bool isBlocked = IsLocked(way, mBlockingVehicles) || GivesWay(way);
	for (AQPTargetPoint* const target : way)
	{
		if (!isBlocked)
		{
			Claim(target, false);
		}
		target->SetIsWaiting(GetInfo(), isBlocked && mBlockedTime > Patience);
	}
	if (isBlocked)
	{
		SetState(EState::Blocked);
		return;
	}
	mBlockedTime = 0.f;
	LetGo();
	UpdateDock();
}

bool UQPSplinePathMovementComponent::GivesWay(const FWay& way)
{
	// Lets trucks pass that have been blocked for longer than this one. Otherwise, they could wait forever beside a busy road.
	constexpr float LongestPatience = 45.f;
	if (mBlockedTime > LongestPatience || (IsValid(mPreviousTarget.Get()) && mPreviousTarget->IsOnCrossing()))
	{
		return false;
	}
	for (const AQPTargetPoint* const target : way)
	{
		AQPWheeledVehicleInfo* const waiting = target->FindWaitingVehicle(GetInfo());
		const UQPSplinePathMovementComponent* const other = waiting ? waiting->GetSimulationMovement() : nullptr;
		if (other && other->mBlockedTime > mBlockedTime && !other->mBlockingVehicles.Contains(GetInfo()))
		{
			mBlockingVehicles.Add(waiting);
			return true;
		}
	}
	return false;
}

bool UQPSplinePathMovementComponent::IsLocked(
	const FWay& way, TSet<TWeakObjectPtr<AQPWheeledVehicleInfo>>& out_blockingVehicles) const
{
	return way.ContainsByPredicate(
		[&](const AQPTargetPoint* target) { return target->IsLocked(GetInfo(), out_blockingVehicles); });
}

UQPSplinePathMovementComponent::FWay UQPSplinePathMovementComponent::FindWayThrough(
	AQPTargetPoint* target, const AQPTargetPoint* previous) const
{
	constexpr int32 Longest = 8;
	FWay way = {target};
	while (way.Last()->IsOnCrossing() && way.Last()->GetWaitTime() == 0.f)
	{
		AQPTargetPoint* const next = mTargetList ? mTargetList->GetNextTarget(way.Last()) : nullptr;
		if (!next || next == previous || way.Num() == Longest)
		{
			// The route ends, turns back or stays on the crossing too long. Reserves only the next target point.
			way.SetNum(1);
			break;
		}
		way.Add(next);
	}
	return way;
}

void UQPSplinePathMovementComponent::UpdateDock()
{
	AQPBuildableDockingStation* const present = GetInfo()->GetCurrentStation();
	AQPBuildableDockingStation* const next =
		mTarget->IsDockingTarget() && mTarget->HasHostStation() ? mTarget->GetHostStation()->GetStation() : nullptr;
	if (present == next)
	{
		return;
	}
	if (IsValid(present))
	{
		present->Undock();
	}
	if (IsValid(next) && IsValid(GetInfo()->GetVehicle()))
	{
		next->DockActor(GetInfo()->GetVehicle());
	}
}

void UQPSplinePathMovementComponent::RestoreEssentialClaims()
{
	if (IsValid(mPreviousTarget.Get()))
	{
		Claim(mPreviousTarget, true);
	}
}

void UQPSplinePathMovementComponent::OnBecameTheChosenWheeledVehicle()
{
	Claim(mTarget, false);
	LetGo();
	mBlockingVehicles.Empty();
}
