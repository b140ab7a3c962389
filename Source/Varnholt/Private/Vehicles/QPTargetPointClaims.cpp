#include "DrawDebugHelpers.h"
#include "Engine/World.h"
#include "Vehicles/QPBuildableDockingStation.h"
#include "Vehicles/QPDockingStationInfo.h"
#include "Vehicles/QPTargetPoint.h"
#include "Vehicles/QPVehicleSubsystem.h"
#include "Vehicles/QPWheeledVehicle.h"
#include "Vehicles/QPWheeledVehicleInfo.h"

// Who may pass. A claim holds a point together with all points of other routes that come too close to it, so that vehicles wait for each
// other at crossings.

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

bool AQPTargetPoint::IsLocked(
	const AQPWheeledVehicleInfo* vehicle, TSet<TWeakObjectPtr<AQPWheeledVehicleInfo>>& out_blockingVehicles) const
{
	if (mClaimingVehicle.IsValid() && mClaimingVehicle.Get() != vehicle)
	{
		out_blockingVehicles.Add(mClaimingVehicle);
		return true;
	}
	if (!IsLockedByDocking(vehicle))
	{
		return false;
	}
	if (const AQPWheeledVehicle* const docked = Cast<AQPWheeledVehicle>(GetDock()->GetDockedActor()))
	{
		out_blockingVehicles.Add(docked->GetInfo());
	}
	return true;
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
	const bool isChosen = vehicles && vehicles->IsTheChosenWheeledVehicle(mClaimingVehicle.Get());
	if (!mClaimingVehicle.IsValid() || !(isChosen || IsLockedByDocking(vehicle)))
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

void AQPTargetPoint::DrawTargetDebug(const AQPWheeledVehicleInfo* vehicle, bool drawLinks, bool isLarge) const
{
	const FColor color = !IsClaimed() ? FColor::White : mClaimingVehicle.Get() == vehicle ? FColor::Green : FColor::Red;
	const FVector place = GetDebugPointLocation(isLarge ? 300.f : 130.f);
	DrawDebugPoint(GetWorld(), place, isLarge ? 20.f : 10.f, color);
	for (const TWeakObjectPtr<AQPTargetPoint>& other : drawLinks ? mIntersectingTargets : TSet<TWeakObjectPtr<AQPTargetPoint>>())
	{
		if (other.IsValid())
		{
			DrawDebugLine(GetWorld(), place, other->GetDebugPointLocation(130.f), color);
		}
	}
}
