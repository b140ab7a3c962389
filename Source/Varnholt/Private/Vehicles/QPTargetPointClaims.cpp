#include "Engine/World.h"
#include "Vehicles/QPTargetPoint.h"
#include "Vehicles/QPVehicleSubsystem.h"
#include "Vehicles/QPWheeledVehicleInfo.h"

// Who may pass. A claim holds a point together with all points of other routes that come too close to it, so that vehicles wait for each
// other at crossings.

bool AQPTargetPoint::IsLocked(
	const AQPWheeledVehicleInfo* vehicle, TSet<TWeakObjectPtr<AQPWheeledVehicleInfo>>& out_blockingVehicles) const
{
	const bool isLocked = mClaimingVehicle.IsValid() && mClaimingVehicle.Get() != vehicle;
	if (isLocked)
	{
		out_blockingVehicles.Add(mClaimingVehicle);
	}
	return isLocked;
}

bool AQPTargetPoint::TryClaim(
	AQPWheeledVehicleInfo* vehicle, TSet<TWeakObjectPtr<AQPWheeledVehicleInfo>>& out_blockingVehicles, bool atPoint)
{
	if (IsLocked(vehicle, out_blockingVehicles))
	{
		return false;
	}
	for (const TWeakObjectPtr<AQPTargetPoint>& other : atPoint ? mIntersectingTargetsAtPoint : mIntersectingTargets)
	{
		if (other.IsValid() && other->IsLocked(vehicle, out_blockingVehicles))
		{
			return false;
		}
	}
	Claim(vehicle, true, atPoint);
	return true;
}

void AQPTargetPoint::Claim(AQPWheeledVehicleInfo* vehicle, bool recursive, bool atPoint)
{
	const AQPVehicleSubsystem* const vehicles = AQPVehicleSubsystem::Get(GetWorld());
	const bool isHeld = mClaimingVehicle.IsValid() && vehicles && vehicles->IsTheChosenWheeledVehicle(mClaimingVehicle.Get());
	if (!isHeld)
	{
		mClaimingVehicle = vehicle;
	}
	if (!recursive)
	{
		return;
	}
	for (const TWeakObjectPtr<AQPTargetPoint>& other : atPoint ? mIntersectingTargetsAtPoint : mIntersectingTargets)
	{
		if (other.IsValid())
		{
			other->Claim(vehicle, false, atPoint);
		}
	}
}

void AQPTargetPoint::Unclaim(AQPWheeledVehicleInfo* vehicle, bool recursive)
{
	if (!vehicle || mClaimingVehicle.Get() == vehicle)
	{
		mClaimingVehicle = nullptr;
	}
	if (!recursive)
	{
		return;
	}
	for (const TWeakObjectPtr<AQPTargetPoint>& other : mIntersectingTargets)
	{
		if (other.IsValid())
		{
			other->Unclaim(vehicle, false);
		}
	}
}

void AQPTargetPoint::FindBlockingVehicles(
	const AQPWheeledVehicleInfo* vehicle, TSet<AQPWheeledVehicleInfo*>& out_blockingVehicles) const
{
	const auto add = [&](const AQPTargetPoint& point)
	{
		AQPWheeledVehicleInfo* const holder = point.GetClaimingVehicle();
		if (holder && holder != vehicle)
		{
			out_blockingVehicles.Add(holder);
		}
	};
	add(*this);
	for (const TWeakObjectPtr<AQPTargetPoint>& other : mIntersectingTargets)
	{
		if (other.IsValid())
		{
			add(*other);
		}
	}
}
