#include "Components/SplineComponent.h"
#include "Vehicles/QPBuildableDockingStation.h"
#include "Vehicles/QPDrivingTargetList.h"
#include "Vehicles/QPSplinePathMovementComponent.h"
#include "Vehicles/QPTargetPoint.h"
#include "Vehicles/QPVehicleSubsystem.h"
#include "Vehicles/QPWheeledVehicle.h"
#include "Vehicles/QPWheeledVehicleInfo.h"

// Finds where routes cross or run side by side. Only changed routes are analyzed again.

void AQPVehicleSubsystem::FindCrossings(AQPDrivingTargetList* list)
{
	const TObjectPtr<AQPWheeledVehicleInfo>* const vehicle =
		mWheeledVehicles.FindByPredicate([list](const AQPWheeledVehicleInfo* info)
			{ return IsValid(info) && IsValid(info->GetVehicle()) && info->GetVehicle()->IsA(list->GetVehicleType()); });
	const FVector size = vehicle ? (*vehicle)->GetBoundingBoxExtent() : FVector::ZeroVector;
	list->SetVehicleSize(float(size.Y), float(size.X));
	SampleSegments(*list);
	TArray<AQPTargetPoint*> targets;
	for (AQPTargetPoint* target = list->GetFirstTarget(); target; target = target->GetNext())
	{
		FindIntersectingTargets(*target);
		targets.Add(target);
	}
	// Ignores conflicts with points that the same vehicle has just passed. Otherwise, it would wait for itself.
	for (int32 index = 0; index < targets.Num(); ++index)
	{
		for (int32 behind = 1; behind < targets.Num(); ++behind)
		{
			const AQPTargetPoint* const previous = targets[(index - behind + targets.Num()) % targets.Num()];
			FIntersectingTarget* const found = targets[index]->mIntersectingTargets.FindByPredicate(
				[previous](const FIntersectingTarget& other) { return other.Target == previous; });
			if (!found)
			{
				break;
			}
			*found = {.Target = found->Target};
		}
	}
}

void AQPVehicleSubsystem::SampleSegments(const AQPDrivingTargetList& list)
{
	constexpr float LongestSegment = 30000.f;
	const float width = list.GetVehicleHalfWidth();
	const USplineComponent* const path = list.GetPath();
	int32 index = 0;
	for (AQPTargetPoint* target = list.GetFirstTarget(); target; target = target->GetNext(), ++index)
	{
		target->ForgetIntersectingTargets();
		target->mSegmentSamples.Empty();
		FBox way(target->GetActorLocation(), target->GetActorLocation());
		const float length = target->GetCachedTargetDistance();
		if (path && width > 0.f && length > 0.f && length < LongestSegment)
		{
			// Skips the start of the segment, because the samples of the previous target point already cover it.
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

namespace
{
	/** Part of a route that ends at a target point. Also contains the space that a vehicle needs at this point. */
	struct FWay
	{
		explicit FWay(const AQPTargetPoint& target)
			: Samples(target.mSegmentSamples)
			, Heading(target.GetActorForwardVector())
			, Rear(Samples.Last() - Heading * target.GetOwningList()->GetVehicleReach())
			, Nose(Samples.Last() + Heading * target.GetOwningList()->GetVehicleReach())
		{
		}

		bool Touches(const FWay& other, double distanceSq) const
		{
			return Samples.ContainsByPredicate(
				[&](const FVector& here)
				{
					return other.Samples.ContainsByPredicate(
						[&](const FVector& there) { return FVector::DistSquared(here, there) < distanceSq; });
				});
		}
		/** Returns true if a vehicle that drives on this way touches a vehicle that stands at the end of `other`. */
		bool TouchesEndOf(const FWay& other, double distanceSq) const
		{
			const auto isNear = [&](const FVector& place)
			{ return FMath::PointDistToSegmentSquared(place, other.Rear, other.Nose) < distanceSq; };
			return isNear(Rear) || isNear(Nose) || Samples.ContainsByPredicate(isNear);
		}
		/** Returns true if this way crosses the target point of `other` at an angle, and not in parallel. */
		bool CrossesEndOf(const FWay& other) const
		{
			constexpr double Along = 0.85;
			int32 nearest = 1;
			for (int32 index = 2; index < Samples.Num(); ++index)
			{
				const auto getDistance = [&](int32 sample)
				{ return FVector::DistSquared(Samples[sample], other.Samples.Last()); };
				nearest = getDistance(index) < getDistance(nearest) ? index : nearest;
			}
			return FMath::Abs((Samples[nearest] - Samples[nearest - 1]).GetSafeNormal() | other.Heading) < Along;
		}

		const TArray<FVector>& Samples;
		const FVector Heading;
		const FVector Rear;
		const FVector Nose;
	};
}

void AQPVehicleSubsystem::FindIntersectingTargets(AQPTargetPoint& target) const
{
	if (target.mSegmentSamples.IsEmpty())
	{
		return;
	}
	constexpr double LargestVehicle = 1500;
	const FWay here(target);
	const FBox box(here.Samples.GetData(), here.Samples.Num());
	const float width = target.GetOwningList()->GetVehicleHalfWidth();
	TSet<const AQPTargetPoint*> known = {&target};
	for (const FIntersectingTarget& other : target.mIntersectingTargets)
	{
		known.Add(other.Target);
	}
	mTargetPlaces.ForEachNear(box.GetCenter(), box.GetExtent().GetMax() + LargestVehicle,
		[&](AQPTargetPoint* other)
		{
			bool isKnown = false;
			known.Add(other, &isKnown);
			if (isKnown || other->mSegmentSamples.IsEmpty())
			{
				return;
			}
			const FWay there(*other);
			const double distance = FMath::Square(width + other->GetOwningList()->GetVehicleHalfWidth());
			const bool isStandingHere = there.TouchesEndOf(here, distance);
			const bool isStandingThere = here.TouchesEndOf(there, distance);
			if (isStandingHere || isStandingThere || here.Touches(there, distance))
			{
				target.mIntersectingTargets.Add({other, true, isStandingThere, isStandingHere && there.CrossesEndOf(here)});
				other->mIntersectingTargets.Add({&target, true, isStandingHere, isStandingThere && here.CrossesEndOf(there)});
			}
		});
}

// Placing trucks after a save was loaded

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
	// All trucks claim their saved points before any truck gets another point.
	TArray<AQPWheeledVehicleInfo*> drivers;
	for (AQPWheeledVehicleInfo* const info : mWheeledVehicles)
	{
		const AQPDrivingTargetList* const route = info->GetTargetList();
		if (info->GetVehicle()->IsAutopilotEnabled() && info->GetTarget() && route && route == info->GetTarget()->GetOwningList())
		{
			drivers.Add(info);
			info->GetSimulationMovement()->TryClaim(route->FindPreviousTarget(info->GetTarget()), true);
		}
	}
	for (AQPWheeledVehicleInfo* const info : drivers)
	{
		AssignVehicleTarget(*info, docks.FindRef(info->GetVehicle()));
	}
	for (AQPWheeledVehicleInfo* const info : drivers)
	{
		if (!info->GetSimulationMovement()->IsDocked())
		{
			info->GetSimulationMovement()->TryClaimTarget();
		}
	}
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
	// If other trucks stand at `place`, tries the previous points of the route.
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
