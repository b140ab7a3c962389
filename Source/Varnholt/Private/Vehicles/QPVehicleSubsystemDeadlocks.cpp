#include "Engine/World.h"
#include "Vehicles/QPDrivingTargetList.h"
#include "Vehicles/QPSplinePathMovementComponent.h"
#include "Vehicles/QPTargetPoint.h"
#include "Vehicles/QPVehicleSubsystem.h"
#include "Vehicles/QPWheeledVehicle.h"
#include "Vehicles/QPWheeledVehicleInfo.h"

// Trucks that wait for each other in a circle would wait forever. Therefore a truck with free space ahead may drive on, although another
// truck has claimed its target. This ends the circle. If no truck has space, players are shown that the trucks are stuck, until something
// changes.

/** Returns the vehicle that blocks the given one. Null if the given vehicle is not blocked, follows no route or has no fuel. */
static AQPWheeledVehicleInfo* GetBlockingVehicle(const AQPWheeledVehicleInfo* info)
{
	const UQPSplinePathMovementComponent& movement = *info->GetSimulationMovement();
	if (info->IsFollowingPath() && movement.IsBlocked() && info->GetVehicle()->HasFuel())
	{
		for (const TWeakObjectPtr<AQPWheeledVehicleInfo>& blocking : movement.GetBlockingVehicles())
		{
			return blocking.Get();
		}
	}
	return nullptr;
}

void AQPVehicleSubsystem::DetectDeadlocks()
{
	constexpr double SecondsBetweenChecks = 0.5;
	constexpr double SecondsBetweenNotes = 5;
	const double now = GetWorld()->GetTimeSeconds();
	if (now < mNextDeadlockCheckTime)
	{
		return;
	}
	mNextDeadlockCheckTime = now + SecondsBetweenChecks;
	if (mTheChosenWheeledVehicle)
	{
		const bool drives = mTheChosenWheeledVehicle->IsFollowingPath() && mTheChosenWheeledVehicle->GetVehicle()->HasFuel() &&
							!mTheChosenWheeledVehicle->GetSimulationMovement()->IsBlocked();
		if (drives)
		{
			return;
		}
		ResetBeingTheChosenWheeledVehicle(mTheChosenWheeledVehicle);
	}

	// Finds loops of trucks that block each other forever.
	ResetAllDeadlocks();
	TMap<const AQPWheeledVehicleInfo*, int32> walks;
	TArray<AQPWheeledVehicleInfo*> stuck;
	for (int32 walk = 0; walk < mWheeledVehicles.Num(); ++walk)
	{
		AQPWheeledVehicleInfo* info = mWheeledVehicles[walk];
		while (info && GetBlockingVehicle(info) && !walks.Contains(info))
		{
			walks.Add(info, walk);
			info = GetBlockingVehicle(info);
		}
		const int32* const known = info ? walks.Find(info) : nullptr;
		if (!known || *known != walk || info->GetSimulationMovement()->IsDeadlocked())
		{
			continue;
		}
		const int32 id = mNextDeadlockId++;
		for (; !info->GetSimulationMovement()->IsDeadlocked(); info = GetBlockingVehicle(info))
		{
			info->GetSimulationMovement()->SetDeadlockId(id);
			stuck.Add(info);
		}
	}
	const bool isResolved =
		stuck.ContainsByPredicate([this](AQPWheeledVehicleInfo* info) { return TryToResolveEasyDeadlock(info); });
	if (!stuck.IsEmpty() && !isResolved && now >= mNextDeadlockNotifyTime)
	{
		mNextDeadlockNotifyTime = now + SecondsBetweenNotes;
		OnThereBeDeadlocks();
	}
}

bool AQPVehicleSubsystem::TryToResolveEasyDeadlock(AQPWheeledVehicleInfo* info)
{
	UQPSplinePathMovementComponent& movement = *info->GetSimulationMovement();
	TSet<AQPWheeledVehicleInfo*> blocking;
	movement.GetTarget()->FindBlockingVehicles(info, blocking);
	for (const AQPWheeledVehicleInfo* const other : blocking)
	{
		if (other->GetSimulationMovement()->IsMoving())
		{
			// The other truck is moving, and will soon be out of the way.
			return false;
		}
	}
	const FVector place = movement.GetSimulatedLocation();
	const float width = info->GetTargetList()->GetVehicleHalfWidth();
	TArray<FVector> ahead = movement.GetSearchPoints();
	const int32 passed = ahead.FindLastByPredicate(
		[&](const FVector& point) { return FVector::DistSquared(point, place) < FMath::Square(2 * width); });
	ahead.RemoveAt(0, passed + 1);
	const FBox way(ahead.GetData(), ahead.Num());
	const bool isInTheWay = mWheeledVehicles.ContainsByPredicate(
		[&](const AQPWheeledVehicleInfo* other)
		{
			const AQPDrivingTargetList* const route = other->GetTargetList();
			if (other == info || !other->IsFollowingPath() || !route)
			{
				return false;
			}
			const FVector there = other->GetSimulationMovement()->GetSimulatedLocation();
			const double distance = width + route->GetVehicleHalfWidth();
			if (!way.ExpandBy(distance + route->GetVehicleReach()).IsInside(there))
			{
				return false;
			}
			const FVector reach = other->GetSimulationMovement()->GetSimulatedRotation().Vector() * route->GetVehicleReach();
			return ahead.ContainsByPredicate([&](const FVector& point)
				{ return FMath::PointDistToSegmentSquared(point, there - reach, there + reach) < FMath::Square(distance); });
		});
	if (isInTheWay)
	{
		return false;
	}
	mTheChosenWheeledVehicle = info;
	movement.OnBecameTheChosenWheeledVehicle();
	return true;
}

void AQPVehicleSubsystem::ResetBeingTheChosenWheeledVehicle(AQPWheeledVehicleInfo* info)
{
	if (!IsTheChosenWheeledVehicle(info))
	{
		return;
	}
	mTheChosenWheeledVehicle = nullptr;
	const int32 id = info->GetSimulationMovement()->GetDeadlockId();
	for (AQPWheeledVehicleInfo* const other : mWheeledVehicles)
	{
		UQPSplinePathMovementComponent& movement = *other->GetSimulationMovement();
		if (movement.IsDeadlocked() && movement.GetDeadlockId() == id)
		{
			movement.SetDeadlockId(INDEX_NONE);
			if (other != info)
			{
				movement.RestoreEssentialClaims();
			}
		}
	}
}

void AQPVehicleSubsystem::ResetAllDeadlocks()
{
	for (AQPWheeledVehicleInfo* const info : mWheeledVehicles)
	{
		info->GetSimulationMovement()->SetDeadlockId(INDEX_NONE);
	}
}
