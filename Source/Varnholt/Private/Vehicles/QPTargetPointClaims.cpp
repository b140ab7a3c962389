#include "DrawDebugHelpers.h"
#include "Engine/World.h"
#include "Vehicles/QPBuildableDockingStation.h"
#include "Vehicles/QPDockingStationInfo.h"
#include "Vehicles/QPTargetPoint.h"
#include "Vehicles/QPVehicleSubsystem.h"
#include "Vehicles/QPWheeledVehicle.h"
#include "Vehicles/QPWheeledVehicleInfo.h"

// Right of way. A vehicle claims the points where it stands and where it drives to. It waits while another vehicle has claimed one of them,
// or a point that is too close.

AQPBuildableDockingStation* AQPTargetPoint::GetDock() const
{
	AQPBuildableDockingStation* const station = mIsDockingTarget && mHostStation.IsValid() ? mHostStation->GetStation() : nullptr;
	return IsValid(station) ? station : nullptr;
}

bool AQPTargetPoint::IsLockedByDocking(const AQPWheeledVehicleInfo* vehicle) const
{
	const AQPBuildableDockingStation* const dock = GetDock();
	return dock && IsValid(dock->GetDockedActor()) && dock->GetDockedActor() != vehicle->GetVehicle();
}

bool AQPTargetPoint::FindLock(const AQPWheeledVehicleInfo* vehicle, TFunctionRef<bool(AQPWheeledVehicleInfo*)> function) const
{
	const auto findHolder = [vehicle](
								const AQPTargetPoint& point, bool isInTheWay, bool isStandingInTheWay) -> AQPWheeledVehicleInfo*
	{
		AQPWheeledVehicleInfo* const holder = point.mClaimingVehicle.Get();
		if (holder && holder != vehicle && (point.mIsClaimedAtPoint ? isStandingInTheWay : isInTheWay))
		{
			return holder;
		}
		const bool isDock = point.mIsDockingTarget && isStandingInTheWay && point.IsLockedByDocking(vehicle);
		const AQPWheeledVehicle* const docked = isDock ? Cast<AQPWheeledVehicle>(point.GetDock()->GetDockedActor()) : nullptr;
		return docked ? docked->GetInfo() : nullptr;
	};
	AQPWheeledVehicleInfo* const holder = findHolder(*this, true, true);
	return (holder && function(holder)) || mIntersectingTargets.ContainsByPredicate(
											   [&](const FIntersectingTarget& other)
											   {
												   AQPWheeledVehicleInfo* const found =
													   findHolder(*other.Target, other.OnTheWay, other.StandingThere);
												   return found && function(found);
											   });
}

bool AQPTargetPoint::IsLocked(
	const AQPWheeledVehicleInfo* vehicle, TSet<TWeakObjectPtr<AQPWheeledVehicleInfo>>& out_blockingVehicles) const
{
	return FindLock(vehicle,
		[&out_blockingVehicles](AQPWheeledVehicleInfo* holder)
		{
			out_blockingVehicles.Add(holder);
			return true;
		});
}

void AQPTargetPoint::FindBlockingVehicles(
	const AQPWheeledVehicleInfo* vehicle, TSet<AQPWheeledVehicleInfo*>& out_blockingVehicles) const
{
	FindLock(vehicle,
		[&out_blockingVehicles](AQPWheeledVehicleInfo* holder)
		{
			out_blockingVehicles.Add(holder);
			return false;
		});
}

bool AQPTargetPoint::TryClaim(
	AQPWheeledVehicleInfo* vehicle, TSet<TWeakObjectPtr<AQPWheeledVehicleInfo>>& out_blockingVehicles, bool atPoint)
{
	if (IsLocked(vehicle, out_blockingVehicles))
	{
		return false;
	}
	Claim(vehicle, atPoint);
	return true;
}

void AQPTargetPoint::Claim(AQPWheeledVehicleInfo* vehicle, bool atPoint)
{
	mClaimingVehicle = vehicle;
	mIsClaimedAtPoint = atPoint;
}

void AQPTargetPoint::Unclaim(const AQPWheeledVehicleInfo* vehicle)
{
	if (mClaimingVehicle.Get() == vehicle)
	{
		mClaimingVehicle = nullptr;
	}
}

bool AQPTargetPoint::IsOnCrossing() const
{
	return mIntersectingTargets.ContainsByPredicate([](const FIntersectingTarget& other) { return other.IsCrossing; });
}

void AQPTargetPoint::SetIsWaiting(AQPWheeledVehicleInfo* vehicle, bool isWaiting)
{
	if (isWaiting || mWaitingVehicle.Get() == vehicle)
	{
		mWaitingVehicle = isWaiting ? vehicle : nullptr;
	}
}

AQPWheeledVehicleInfo* AQPTargetPoint::FindWaitingVehicle(const AQPWheeledVehicleInfo* except) const
{
	AQPWheeledVehicleInfo* found = mWaitingVehicle.Get();
	for (int32 index = 0; index < mIntersectingTargets.Num() && (!found || found == except); ++index)
	{
		const FIntersectingTarget& other = mIntersectingTargets[index];
		found = other.OnTheWay ? other.Target->mWaitingVehicle.Get() : nullptr;
	}
	return found == except ? nullptr : found;
}

void AQPTargetPoint::ForgetIntersectingTargets()
{
	for (const FIntersectingTarget& other : mIntersectingTargets)
	{
		other.Target->mIntersectingTargets.RemoveAllSwap(
			[this](const FIntersectingTarget& back) { return back.Target == this; }, false);
	}
	mIntersectingTargets.Empty();
}

void AQPTargetPoint::DrawTargetDebug(const AQPWheeledVehicleInfo* vehicle, bool drawLinks, bool isLarge) const
{
	const FColor color = !IsClaimed() ? FColor::White : mClaimingVehicle.Get() == vehicle ? FColor::Green : FColor::Red;
	const FVector place = GetDebugPointLocation(isLarge ? 300.f : 130.f);
	DrawDebugPoint(GetWorld(), place, isLarge ? 20.f : 10.f, color);
	for (const FIntersectingTarget& other : drawLinks ? mIntersectingTargets : TArray<FIntersectingTarget>())
	{
		DrawDebugLine(GetWorld(), place, other.Target->GetDebugPointLocation(130.f), color);
	}
}
