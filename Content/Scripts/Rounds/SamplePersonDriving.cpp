#include "Character/QPCharacterPlayer.h"
#include "Components/BoxComponent.h"
#include "Player/QPPlayerController.h"
#include "SamplePerson.h"
#include "SampleSight.h"
#include "Vehicles/QPBuildableDockingStation.h"
#include "Vehicles/QPDrivingTargetList.h"
#include "Vehicles/QPTargetPoint.h"
#include "Vehicles/QPVehicleSubsystem.h"
#include "Vehicles/QPWheeledVehicle.h"

/** Seconds without movement after which the truck counts as blocked. */
static constexpr float UntilItIsHeld = 1.5f;
static constexpr double NearEnough = 700.;
static constexpr double AtDock = 150.;

bool FSamplePerson::DriveTo(const AActor& thing)
{
	// Needed because a truck does not record its route while its window is open.
	if (!CloseWindow())
	{
		return false;
	}
	const AQPWheeledVehicle* const truck = CastChecked<AQPWheeledVehicle>(Player->GetPawn());
	if (&thing != Way.Goal)
	{
		Way = FWay{&thing};
		Way.IsWayBack = truck->GetRecordingStatus() == ERecordingStatus::RS_CompletionPossible;
	}
	const AQPBuildableDockingStation* const station = Cast<AQPBuildableDockingStation>(&thing);
	const UBoxComponent* const dock = station ? station->FindDockArea() : nullptr;
	FTruckGoal goal{GetThingBox(thing), NearEnough, {}};
	if (dock)
	{
		const FVector size = dock->GetScaledBoxExtent();
		const FVector place = dock->GetComponentLocation();
		goal = {FBox(place, place), AtDock, (size.X > size.Y ? dock->GetForwardVector() : dock->GetRightVector()).Rotation().Yaw};
	}
	return DriveOn(*truck, goal, dock ? station : nullptr);
}

bool FSamplePerson::DriveTo(const FBox& thing)
{
	if (!CloseWindow())
	{
		return false;
	}
	GoTowards(thing.GetCenter());
	return DriveOn(*CastChecked<AQPWheeledVehicle>(Player->GetPawn()), {thing, NearEnough, {}}, nullptr);
}

bool FSamplePerson::DriveOn(const AQPWheeledVehicle& truck, FTruckGoal goal, const AQPBuildableDockingStation* station)
{
	// A recorded route has to end exactly where it began. If that was beside a dock, the truck drives through the dock first.
	const AQPDrivingTargetList* const route = truck.IsRecording() ? truck.FindTargetList() : nullptr;
	const AQPTargetPoint* const beginning = route ? route->GetFirstTarget() : nullptr;
	const FVector start = beginning ? beginning->GetActorLocation() : FVector::ZeroVector;
	const AQPVehicleSubsystem* const vehicles = AQPVehicleSubsystem::Get(truck.GetWorld());
	const AQPBuildableDockingStation* const firstStation = beginning && vehicles ? vehicles->FindDockingStation(start) : nullptr;
	// Players often drive some meters out of the dock before they start the recording.
	const double near = station ? 2000. : 1000.;
	const bool beganInOtherDock = station && firstStation && firstStation != station;
	const bool beganHere = beginning && !beganInOtherDock && FVector::Dist2D(goal.Thing.GetClosestPointTo(start), start) < near;
	const bool beganBesideDock = beganHere && station && !firstStation;
	const bool hasDocked = beganBesideDock && Way.IsWayBack && route->LeadsThrough(*station);
	if (beganBesideDock ? hasDocked : beganHere)
	{
		goal.Thing = FBox(start, start);
		goal.Reach = AtDock;
	}
	// In a dock, the truck stops and is loaded. But if the recorded route began in this dock, the truck has to drive on to the first point
	// of the route.
	const bool endsInDock = beganHere && !beganBesideDock && Way.IsWayBack;
	// The truck does not stop at the edge of the dock, because the point that it records there might be outside.
	constexpr double NearMiddle = 350.;
	const FTruckPlace place(truck);
	const bool isInDock = station && !hasDocked && !endsInDock && station->IsInDockArea(truck.GetActorLocation()) &&
						  goal.GetDistance(place) < NearMiddle;
	constexpr double RollsOn = 100.;
	constexpr int32 Stands = 1;
	FTruckGoal stop = goal;
	stop.Reach += RollsOn;
	const bool isThere = isInDock || stop.IsReached(place);
	const bool isOnRoad = !isThere && FollowRoad(truck, goal);
	if (!isOnRoad)
	{
		// Brakes before the handbrake is pulled, because a fast truck would slide, maybe into a lake.
		constexpr double Slow = 150.;
		const double speed = truck.GetVelocityVector() | truck.GetActorForwardVector();
		Hold(EKeys::A, false);
		Hold(EKeys::D, false);
		Hold(EKeys::W, speed < -Slow);
		Hold(EKeys::S, speed > Slow);
	}
	Hold(EKeys::SpaceBar, !isOnRoad && !HeldKeys.Contains(EKeys::W) && !HeldKeys.Contains(EKeys::S));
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
	return stands && (!isInDock || !truck.IsRecording() || Way.StandTime > AQPTargetPoint::RecordInterval);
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
	StuckTime = FMath::Abs(truck.GetSpeedInKMH()) < StandsInKMH ? StuckTime + DeltaSeconds : 0.f;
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
	Hold(EKeys::A, next.IsBackwards ? bend > Straight : bend < -Straight);
	Hold(EKeys::D, next.IsBackwards ? bend < -Straight : bend > Straight);
	constexpr double TooFast = 1.15;
	const bool isSlower = speed < highest;
	const bool isTooFast = speed > highest * TooFast;
	Hold(EKeys::W, next.IsBackwards ? isTooFast : isSlower);
	Hold(EKeys::S, next.IsBackwards ? isSlower : isTooFast);
	return true;
}
