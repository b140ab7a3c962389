#include "Character/QPCharacterPlayer.h"
#include "Components/BoxComponent.h"
#include "Player/QPPlayerController.h"
#include "SamplePerson.h"
#include "SampleSight.h"
#include "Vehicles/QPBuildableDockingStation.h"
#include "Vehicles/QPDrivingTargetList.h"
#include "Vehicles/QPTargetPoint.h"
#include "Vehicles/QPWheeledVehicle.h"

/** Seconds without movement after which the truck counts as blocked. */
static constexpr float UntilItIsHeld = 1.5f;

// End of a recorded route

/** Returns the first point of the route, where the recording ends. Null if the truck is not recording, or has not left that point yet. */
static const AQPTargetPoint* FindStart(const AQPWheeledVehicle& truck)
{
	const bool canEnd = truck.GetRecordingStatus() == ERecordingStatus::RS_CompletionPossible;
	const AQPDrivingTargetList* const route = canEnd ? truck.FindTargetList() : nullptr;
	return route ? route->GetFirstTarget() : nullptr;
}

/** Returns true if the route began near the station, and has led through its dock and to another place since then. */
static bool EndsAt(const AQPBuildableDockingStation& station, const AQPTargetPoint& start)
{
	// Players often drive some meters out of the dock before they start the recording.
	constexpr double Near = 2000.;
	const FVector dock = station.GetWorldDockPosition();
	const double far = FVector::Dist2D(dock, start.GetActorLocation()) + Near;
	bool hasDocked = false;
	bool hasLeft = false;
	for (const AQPTargetPoint* point = &start; point; point = point->GetNext())
	{
		const bool isInDock = station.IsInDockArea(point->GetActorLocation());
		const bool isInOtherDock = !isInDock && point->HasHostStation();
		hasDocked |= isInDock;
		hasLeft |= isInOtherDock || FVector::Dist2D(dock, point->GetActorLocation()) > far;
	}
	return hasDocked && hasLeft && FindNearestDock(station.GetWorld(), start.GetActorLocation(), Near) == &station;
}

/** Returns true if the route began beside the object. */
static bool EndsAt(const FBox& thing, const AQPTargetPoint& start)
{
	constexpr double Near = 1000.;
	const FVector place = start.GetActorLocation();
	return FVector::Dist2D(thing.GetClosestPointTo(place), place) < Near;
}

// Driving

static FTruckGoal GetGoal(const FBox& thing)
{
	return {.Thing = thing, .Reach = 700., .StopsWithin = 800.};
}

static FTruckGoal GetGoal(const AActor& thing)
{
	constexpr double Exact = 150.;
	if (thing.IsA<AQPTargetPoint>())
	{
		// The truck does not have to stop there. When the recording has ended, the truck drives to the object itself.
		return {.Thing = FBox(thing.GetActorLocation(), thing.GetActorLocation()), .Reach = Exact};
	}
	const AQPBuildableDockingStation* const station = Cast<AQPBuildableDockingStation>(&thing);
	const UBoxComponent* const dock = station ? station->FindDockArea() : nullptr;
	if (!dock)
	{
		return GetGoal(GetThingBox(thing));
	}
	const FVector size = dock->GetScaledBoxExtent();
	const FVector place = dock->GetComponentLocation();
	return {.Thing = FBox(place, place),
		.Reach = Exact,
		// The truck does not stop at the edge of the dock, because the point that it records there might be outside.
		.StopsWithin = 350.,
		.Station = station,
		.Yaw = (size.X > size.Y ? dock->GetForwardVector() : dock->GetRightVector()).Rotation().Yaw};
}

bool FSamplePerson::DriveTo(const AActor& thing)
{
	// Needed because a truck does not record its route while its window is open.
	const AQPWheeledVehicle* const driven = CloseWindow() ? Cast<AQPWheeledVehicle>(Player->GetPawn()) : nullptr;
	// The player may have lost the truck since the last frame.
	if (!driven)
	{
		return false;
	}
	const AQPWheeledVehicle& truck = *driven;
	const AQPBuildableDockingStation* const station = Cast<AQPBuildableDockingStation>(&thing);
	const AQPTargetPoint* const start = FindStart(truck);
	const bool isEnd = start && (station ? EndsAt(*station, *start) : EndsAt(GetThingBox(thing), *start));
	const AActor& goal = isEnd ? *start : thing;
	if (&goal != Way.Goal)
	{
		Way = FWay{&goal};
	}
	return DriveOn(truck, GetGoal(goal));
}

bool FSamplePerson::DriveTo(const FBox& thing)
{
	const AQPWheeledVehicle* const driven = CloseWindow() ? Cast<AQPWheeledVehicle>(Player->GetPawn()) : nullptr;
	// The player may have lost the truck since the last frame.
	if (!driven)
	{
		return false;
	}
	const AQPWheeledVehicle& truck = *driven;
	const AQPTargetPoint* const start = FindStart(truck);
	if (start && EndsAt(thing, *start))
	{
		return DriveTo(*start);
	}
	GoTowards(thing.GetCenter());
	return DriveOn(truck, GetGoal(thing));
}

bool FSamplePerson::DriveOn(const AQPWheeledVehicle& truck, const FTruckGoal& goal)
{
	constexpr int32 Stands = 1;
	const bool isThere = goal.GetDistance(FTruckPlace(truck)) < goal.StopsWithin &&
						 (!goal.Station || goal.Station->IsInDockArea(truck.GetActorLocation()));
	const bool isOnRoad = !isThere && FollowRoad(truck, goal);
	const FKey throttle = GetKey(TEXT("Truck_Throttle"));
	const FKey brake = GetKey(TEXT("Truck_Brake"));
	if (!isOnRoad)
	{
		// Brakes before the handbrake is pulled, because a fast truck would slide, maybe into a lake.
		constexpr double Slow = 150.;
		const double speed = truck.GetVelocityVector() | truck.GetActorForwardVector();
		Hold(GetKey(TEXT("Truck_SteerLeft")), false);
		Hold(GetKey(TEXT("Truck_SteerRight")), false);
		Hold(throttle, speed < -Slow);
		Hold(brake, speed > Slow);
	}
	Hold(GetKey(TEXT("Vehicle_Handbrake")), !isOnRoad && !HeldKeys.Contains(throttle) && !HeldKeys.Contains(brake));
	StuckTime = isThere ? 0.f : StuckTime;
	Way.UntilItLooks -= DeltaSeconds;
	if (!isThere && !isOnRoad && Way.UntilItLooks <= 0.f)
	{
		constexpr float UntilItLooksAgain = 0.5f;
		Way.UntilItLooks = UntilItLooksAgain;
		const bool isHeld = StuckTime > UntilItIsHeld && Way.NextOnRoad < Way.Road.Num();
		Way.Road = FindTruckWay(truck, goal, isHeld ? TOptional<bool>(Way.Road[Way.NextOnRoad].IsBackwards) : TOptional<bool>());
		Way.NextOnRoad = 1;
		StuckTime = 0.f;
	}
	const bool stands = isThere && FMath::Abs(truck.GetSpeedInKMH()) < Stands;
	Way.StandTime = stands ? Way.StandTime + DeltaSeconds : 0.f;
	// A truck that learns its route stays in the dock until it has recorded a point there. Otherwise, it would drive past the station later.
	return stands && (!goal.Station || !truck.IsRecording() || Way.StandTime > AQPTargetPoint::RecordInterval);
}

bool FSamplePerson::FollowRoad(const AQPWheeledVehicle& truck, const FTruckGoal& goal)
{
	constexpr double BesideRoad = 200.;
	constexpr int32 StandsInKMH = 1;
	const TArray<FTruckPlace>& road = Way.Road;
	const FVector here = FTruckPlace(truck).Location;
	const auto getWay = [](const FTruckPlace& place) { return place.IsBackwards ? -place.GetForward() : place.GetForward(); };
	while (Way.NextOnRoad < road.Num() && ((road[Way.NextOnRoad].Location - here) | getWay(road[Way.NextOnRoad])) < 0.)
	{
		++Way.NextOnRoad;
	}
	// Long frames count less. Otherwise, a slow search would make the truck count as blocked before it could move.
	StuckTime = FMath::Abs(truck.GetSpeedInKMH()) < StandsInKMH ? StuckTime + GetTaskStep() : 0.f;
	if (Way.NextOnRoad >= road.Num() || StuckTime > UntilItIsHeld)
	{
		return false;
	}
	const FTruckPlace& next = road[Way.NextOnRoad];
	const FVector aside = FRotator(0, next.Yaw, 0).RotateVector(FVector(0, 1, 0));
	if (FMath::Abs((here - next.Location) | aside) > BesideRoad)
	{
		return false;
	}

	// Drives as fast as it can still brake for bends, for changes of direction and for the end of the route.
	constexpr double Braking = 300.;
	constexpr double Fast = 2000.;
	constexpr double InBends = 450.;
	constexpr double Slow = 120.;
	constexpr double Bend = 4.;
	const double speed = truck.GetVelocityVector() | getWay(next);
	const double ahead = 350. + FMath::Max(speed, 0.) * 0.5;
	double length = FVector::Dist2D(here, next.Location);
	double highest = Fast;
	const auto slowDown = [&](double slow) { highest = FMath::Min(highest, FMath::Sqrt(slow * slow + 2 * Braking * length)); };
	FVector aim = next.Location;
	bool hasAim = false;
	int32 place = Way.NextOnRoad;
	for (;; ++place)
	{
		const FTruckPlace& before = road[place - 1];
		if (FMath::Abs(FRotator::NormalizeAxis(road[place].Yaw - before.Yaw)) > Bend)
		{
			slowDown(InBends);
		}
		aim = hasAim ? aim : road[place].Location;
		hasAim |= length > ahead;
		if (place + 1 == road.Num() || road[place + 1].IsBackwards != next.IsBackwards)
		{
			break;
		}
		length += FVector::Dist2D(road[place].Location, road[place + 1].Location);
	}
	if (!hasAim)
	{
		aim += getWay(road[place]) * (ahead - length);
	}
	// A long route is searched in parts, so this may not be its real end.
	length += place + 1 == road.Num() ? FMath::Max(goal.GetDistance(road[place]) - goal.Reach, 0.) : 0.;
	slowDown(Slow);

	constexpr double Straight = 3.;
	const double bend =
		FRotator::NormalizeAxis((aim - here).Rotation().Yaw - truck.GetActorRotation().Yaw - (next.IsBackwards ? 180. : 0.));
	Hold(GetKey(TEXT("Truck_SteerLeft")), next.IsBackwards ? bend > Straight : bend < -Straight);
	Hold(GetKey(TEXT("Truck_SteerRight")), next.IsBackwards ? bend < -Straight : bend > Straight);
	constexpr double TooFast = 1.15;
	const bool isSlower = speed < highest;
	const bool isTooFast = speed > highest * TooFast;
	Hold(GetKey(TEXT("Truck_Throttle")), next.IsBackwards ? isTooFast : isSlower);
	Hold(GetKey(TEXT("Truck_Brake")), next.IsBackwards ? isSlower : isTooFast);
	return true;
}
