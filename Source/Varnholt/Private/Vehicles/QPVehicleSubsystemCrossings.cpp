#include "Components/SplineComponent.h"
#include "Vehicles/QPBuildableDockingStation.h"
#include "Vehicles/QPDrivingTargetList.h"
#include "Vehicles/QPSplinePathMovementComponent.h"
#include "Vehicles/QPTargetPoint.h"
#include "Vehicles/QPVehicleSubsystem.h"
#include "Vehicles/QPWheeledVehicle.h"
#include "Vehicles/QPWheeledVehicleInfo.h"

// Where routes cross or run side by side. Who claims a point claims all points with it whose vehicles would touch. Only routes that have
// changed are looked at anew.

void AQPVehicleSubsystem::FindCrossings(AQPDrivingTargetList* list)
{
	const TObjectPtr<AQPWheeledVehicleInfo>* const vehicle =
		mWheeledVehicles.FindByPredicate([list](const AQPWheeledVehicleInfo* info)
			{ return IsValid(info) && IsValid(info->GetVehicle()) && info->GetVehicle()->IsA(list->GetVehicleType()); });
	list->SetVehicleHalfWidth(vehicle ? float((*vehicle)->GetBoundingBoxExtent().Y) : 0.f);
	SampleSegments(*list);
	for (AQPTargetPoint* target = list->GetFirstTarget(); target; target = target->GetNext())
	{
		FindIntersectingTargets(*target);
	}
	// Whoever drives on has room behind it.
	for (AQPTargetPoint* target = list->GetFirstTarget(); target; target = target->GetNext())
	{
		const AQPTargetPoint* next = list->GetNextTarget(target);
		while (target->mIntersectingTargetsAtPoint.Remove(const_cast<AQPTargetPoint*>(next)) > 0)
		{
			target->mIntersectingTargets.Remove(const_cast<AQPTargetPoint*>(next));
			next = list->GetNextTarget(next);
		}
	}
	RestoreClaims();
}

void AQPVehicleSubsystem::SampleSegments(const AQPDrivingTargetList& list)
{
	constexpr float LongestSegment = 30000.f;
	const float width = list.GetVehicleHalfWidth();
	const USplineComponent* const path = list.GetPath();
	int32 index = 0;
	for (AQPTargetPoint* target = list.GetFirstTarget(); target; target = target->GetNext(), ++index)
	{
		target->ForceUnclaim();
		for (const TWeakObjectPtr<AQPTargetPoint>& other : target->mIntersectingTargets)
		{
			if (other.IsValid())
			{
				other->mIntersectingTargets.Remove(target);
				other->mIntersectingTargetsAtPoint.Remove(target);
			}
		}
		target->mIntersectingTargets.Empty();
		target->mIntersectingTargetsAtPoint.Empty();
		target->mSegmentSamples.Empty();
		FBox way(target->GetActorLocation(), target->GetActorLocation());
		const float length = target->GetCachedTargetDistance();
		if (path && width > 0.f && length > 0.f && length < LongestSegment)
		{
			// Not where it starts: the point before answers for that.
			const float start = FMath::Min(length / 2, width * 2.5f);
			const int32 steps = FMath::Max(FMath::CeilToInt((length - start) / width), 2);
			for (int32 step = 0; step <= steps; ++step)
			{
				const float share = FMath::Lerp(start / length, 1.f, float(step) / float(steps));
				const FVector place = path->GetLocationAtSplineInputKey(float(index - 1) + share, ESplineCoordinateSpace::World) -
									  FVector(0, 0, AQPDrivingTargetList::PathHeight);
				target->mSegmentSamples.Add(place);
				way += place;
			}
		}
		mTargetPlaces.Set(target, way);
	}
}

void AQPVehicleSubsystem::FindIntersectingTargets(AQPTargetPoint& target) const
{
	const TArray<FVector>& samples = target.mSegmentSamples;
	if (samples.IsEmpty())
	{
		return;
	}
	constexpr double WidestVehicle = 1000;
	const FBox way(samples.GetData(), samples.Num());
	const float width = target.GetOwningList()->GetVehicleHalfWidth();
	TSet<const AQPTargetPoint*> known = {&target};
	mTargetPlaces.ForEachNear(way.GetCenter(), way.GetExtent().GetMax() + WidestVehicle,
		[&](AQPTargetPoint* other)
		{
			bool isKnown = false;
			known.Add(other, &isKnown);
			if (isKnown || other->mSegmentSamples.IsEmpty())
			{
				return;
			}
			const double distance = FMath::Square(width + other->GetOwningList()->GetVehicleHalfWidth());
			bool touches = false;
			bool atTarget = false;
			bool atOther = false;
			for (const FVector& here : samples)
			{
				for (const FVector& there : other->mSegmentSamples)
				{
					if (FVector::DistSquared(here, there) < distance)
					{
						touches = true;
						atTarget |= &here == &samples.Last();
						atOther |= &there == &other->mSegmentSamples.Last();
					}
				}
			}
			const auto add = [](TSet<TWeakObjectPtr<AQPTargetPoint>>& set, AQPTargetPoint* point, bool isNear)
			{
				if (isNear)
				{
					set.Add(point);
				}
			};
			add(target.mIntersectingTargets, other, touches);
			add(target.mIntersectingTargetsAtPoint, other, atTarget);
			// Its own route is looked at point by point.
			const bool isOtherRoute = other->GetOwningList() != target.GetOwningList();
			add(other->mIntersectingTargets, &target, touches && isOtherRoute);
			add(other->mIntersectingTargetsAtPoint, &target, atOther && isOtherRoute);
		});
}

void AQPVehicleSubsystem::RestoreClaims() const
{
	for (AQPWheeledVehicleInfo* const info : mWheeledVehicles)
	{
		info->GetSimulationMovement()->RestoreEssentialClaims();
	}
	for (AQPWheeledVehicleInfo* const info : mWheeledVehicles)
	{
		UQPSplinePathMovementComponent& movement = *info->GetSimulationMovement();
		if (!movement.IsBlocked() && !movement.IsDocked())
		{
			movement.TryClaimTarget();
		}
	}
}

// After loading.

void AQPVehicleSubsystem::AssignVehicleTargets()
{
	TMap<const AActor*, AQPBuildableDockingStation*> docks;
	for (AQPBuildableDockingStation* const station : mDockingStations)
	{
		const AQPWheeledVehicle* const vehicle = Cast<AQPWheeledVehicle>(station->GetDockedActor());
		if (IsValid(vehicle))
		{
			vehicle->GetInfo()->SetCurrentStation(station);
			docks.Add(vehicle, station);
		}
	}
	// All take the points where they stood before anybody looks for another one, or for the way ahead. Queues keep their order so.
	TArray<AQPWheeledVehicleInfo*> drivers;
	for (AQPWheeledVehicleInfo* const info : mWheeledVehicles)
	{
		const AQPDrivingTargetList* const route = info->GetTargetList();
		if (info->GetVehicle()->IsAutopilotEnabled() && info->GetTarget() && route && route == info->GetTarget()->GetOwningList())
		{
			drivers.Add(info);
			TSet<TWeakObjectPtr<AQPWheeledVehicleInfo>> others;
			route->FindPreviousTarget(info->GetTarget())->TryClaim(info, others, true);
		}
	}
	for (AQPWheeledVehicleInfo* const info : drivers)
	{
		AssignVehicleTarget(*info, docks.FindRef(info->GetVehicle()));
	}
	RestoreClaims();
}

void AQPVehicleSubsystem::AssignVehicleTarget(AQPWheeledVehicleInfo& info, AQPBuildableDockingStation* dock) const
{
	AQPWheeledVehicle& vehicle = *info.GetVehicle();
	const AQPDrivingTargetList& route = *info.GetTargetList();
	AQPTargetPoint* const saved = info.GetTarget();
	AQPTargetPoint* const behind = route.FindPreviousTarget(saved);
	const auto isInDock = [dock](const AQPTargetPoint* point)
	{ return dock && point->IsDockingTarget() && point->GetHostStation() == dock->GetInfo(); };
	const bool isDocked = isInDock(behind);
	if (dock && !isDocked && !isInDock(saved))
	{
		dock->Undock();
	}
	vehicle.RestartTimeAtDock();
	// Where others stand, it begins farther back.
	AQPTargetPoint* place = behind;
	do
	{
		const bool isWhereItWas = place == behind;
		AQPTargetPoint* const next = route.GetNextTarget(place);
		if (info.GetSimulationMovement()->TryResume(place, next, isWhereItWas, isWhereItWas && isDocked))
		{
			if (saved->GetCachedTimeToPrevious() < next->GetCachedTimeToPrevious())
			{
				vehicle.ShiftAutomatedFuelConsumption(route.GetPathTime());
			}
			vehicle.SetTargetWaitTime(isWhereItWas ? vehicle.GetTargetWaitTime() : 0.f);
			info.SetTarget(next);
			vehicle.SyncWithSimulation();
			return;
		}
		place = route.FindPreviousTarget(place);
	} while (place != behind);
	info.SetTarget(nullptr);
	vehicle.Server_ToggleAutoPilot_Implementation();
}
