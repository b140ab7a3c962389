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
	const float widthBefore = list->GetVehicleHalfWidth();
	const float reachBefore = list->GetVehicleReach();
	list->SetVehicleSize(float(size.Y), float(size.X));
	if (!SampleSegments(*list) && list->GetVehicleHalfWidth() == widthBefore && list->GetVehicleReach() == reachBefore)
	{
		// The route is the same as before, for example because another vehicle has loaded it.
		return;
	}
	list->ForgetIntersectingTargets();
	TArray<AQPTargetPoint*> targets;
	for (AQPTargetPoint* target = list->GetFirstTarget(); target; target = target->GetNext())
	{
		FindIntersectingTargets(*target);
		targets.Add(target);
	}
	// Ignores conflicts with points that the same vehicle has just passed. Otherwise, it would wait for itself.
	for (int32 index = 0; index < targets.Num(); ++index)
	{
		TMap<const AQPTargetPoint*, FIntersectingTarget*> conflicts;
		for (FIntersectingTarget& other : targets[index]->mIntersectingTargets)
		{
			conflicts.Add(other.Target, &other);
		}
		for (int32 behind = 1; behind < targets.Num(); ++behind)
		{
			FIntersectingTarget* const found = conflicts.FindRef(targets[(index - behind + targets.Num()) % targets.Num()]);
			if (!found)
			{
				break;
			}
			*found = {.Target = found->Target};
		}
	}
}

bool AQPVehicleSubsystem::SampleSegments(const AQPDrivingTargetList& list)
{
	constexpr float LongestSegment = 30000.f;
	bool hasChanged = false;
	const float width = list.GetVehicleHalfWidth();
	const USplineComponent* const path = list.GetPath();
	int32 index = 0;
	for (AQPTargetPoint* target = list.GetFirstTarget(); target; target = target->GetNext(), ++index)
	{
		TArray<FVector> samples;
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
				samples.Add(place);
				way += place;
			}
		}
		if (samples != target->mSegmentSamples)
		{
			hasChanged = true;
			target->mSegmentSamples = MoveTemp(samples);
			target->mLargestSampleGap = 0.;
			for (int32 sample = 1; sample < target->mSegmentSamples.Num(); ++sample)
			{
				target->mLargestSampleGap = FMath::Max(target->mLargestSampleGap,
					FVector::Dist(target->mSegmentSamples[sample - 1], target->mSegmentSamples[sample]));
			}
		}
		mTargetPlaces.Set(target, way);
	}
	return hasChanged;
}

namespace
{
	/**
	 * Returns true if a location in `a` and one in `b` are closer than `distance`. Neighboring locations are at most `gapA` or `gapB` apart.
	 * So only parts that may be near each other are compared.
	 */
	bool AreNear(TConstArrayView<FVector> a, double gapA, TConstArrayView<FVector> b, double gapB, double distance)
	{
		const int32 middleA = a.Num() / 2;
		const int32 middleB = b.Num() / 2;
		const double reachA = middleA * gapA;
		const double reachB = middleB * gapB;
		const double between = FVector::Dist(a[middleA], b[middleB]);
		if (between < distance || between - reachA - reachB >= distance)
		{
			return between < distance;
		}
		return reachA >= reachB ? AreNear(a.Slice(0, middleA), gapA, b, gapB, distance) ||
									  AreNear(a.Slice(middleA, a.Num() - middleA), gapA, b, gapB, distance)
								: AreNear(b, gapB, a, gapA, distance);
	}

	/** Part of a route that ends at a target point. Also contains the space that a vehicle needs at this point. */
	struct FWay
	{
		explicit FWay(const AQPTargetPoint& target)
			: Samples(target.mSegmentSamples)
			, LargestGap(target.mLargestSampleGap)
			, Heading(target.GetActorForwardVector())
			, Rear(Samples.Last() - Heading * target.GetOwningList()->GetVehicleReach())
			, Nose(Samples.Last() + Heading * target.GetOwningList()->GetVehicleReach())
		{
		}

		bool Touches(const FWay& other, double distance) const
		{
			return AreNear(Samples, LargestGap, other.Samples, other.LargestGap, distance);
		}
		/** Returns true if a vehicle that drives on this way touches a vehicle that stands at the end of `other`. */
		bool TouchesEndOf(const FWay& other, double distance) const
		{
			const auto getDistance = [&](const FVector& place)
			{ return FMath::PointDistToSegment(place, other.Rear, other.Nose); };
			if (getDistance(Rear) < distance || getDistance(Nose) < distance)
			{
				return true;
			}
			for (int32 index = 0; index < Samples.Num();)
			{
				const double away = getDistance(Samples[index]);
				if (away < distance)
				{
					return true;
				}
				// Skips samples that cannot be near enough.
				index += 1 + int32((away - distance) / FMath::Max(LargestGap, 1.));
			}
			return false;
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
		const double LargestGap;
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
			const double distance = width + other->GetOwningList()->GetVehicleHalfWidth();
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
