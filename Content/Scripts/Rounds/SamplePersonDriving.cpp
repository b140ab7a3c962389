#include "Character/QPCharacterPlayer.h"
#include "CollisionShape.h"
#include "Components/BoxComponent.h"
#include "Engine/World.h"
#include "Player/QPPlayerController.h"
#include "SamplePerson.h"
#include "SampleSight.h"
#include "Vehicles/QPBuildableDockingStation.h"
#include "Vehicles/QPDrivingTargetList.h"
#include "Vehicles/QPTargetPoint.h"
#include "Vehicles/QPWheeledVehicle.h"
#include "VehicleStates.h"

/** An end of the strip beside a station, where a truck that comes from there or goes there has the house beside it. */
static FVector FindDockEnd(const UBoxComponent& dock, const FVector& direction)
{
	constexpr double RoomToTurn = 2000.;
	const FVector size = dock.GetScaledBoxExtent();
	const FVector along = size.X > size.Y ? dock.GetForwardVector() : dock.GetRightVector();
	const FVector end = along * (FMath::Max(size.X, size.Y) + RoomToTurn);
	return dock.GetComponentLocation() + ((end | direction) > 0. ? end : -end);
}

/** Beside whatever stands in the straight way there, if there is room for the truck. */
static FVector FindFreeWay(const AQPWheeledVehicle& truck, const FVector& place)
{
	constexpr double Ahead = 2000.;
	constexpr float HalfWidth = 140.f;
	constexpr double Step = 15.;
	constexpr double Widest = 105.;
	const FVector from = truck.GetActorLocation() + FVector(0, 0, 200);
	const FVector way = (place - truck.GetActorLocation()) * FVector(1, 1, 0);
	const double length = FMath::Min(way.Size(), Ahead);
	const FCollisionQueryParams params(TEXT("FreeWay"), false, &truck);
	// Lakes and cliffs are no way either.
	constexpr double Deep = 400.;
	const auto hasGround = [&](const FVector& above)
	{
		FHitResult hit;
		return truck.GetWorld()->LineTraceSingleByChannel(hit, above, above - FVector(0, 0, 200 + Deep), ECC_Visibility, params);
	};
	for (double aside = 0.; aside < Widest; aside += Step)
	{
		for (const double turn : {aside, -aside})
		{
			const FVector leg = FRotator(0, turn, 0).RotateVector(way.GetSafeNormal()) * length;
			FHitResult hit;
			if (!truck.GetWorld()->SweepSingleByChannel(
					hit, from, from + leg, FQuat::Identity, ECC_Visibility, FCollisionShape::MakeSphere(HalfWidth), params) &&
				hasGround(from + leg / 2) && hasGround(from + leg))
			{
				return aside == 0. ? place : truck.GetActorLocation() + leg;
			}
		}
	}
	return place;
}

bool FSamplePerson::DriveTo(const AActor& thing)
{
	constexpr double Near = 800.;
	constexpr double AtDock = 250.;
	constexpr double FromHere = 1000.;
	constexpr int32 Stands = 1;
	// While its window is open, a truck learns no way.
	if (!CloseWindow())
	{
		return false;
	}
	AQPWheeledVehicle* const truck = CastChecked<AQPWheeledVehicle>(Player->GetPawn());
	const FVector here = truck->GetActorLocation();
	if (&thing != Way.Goal)
	{
		Way = FWay{&thing};
		NumStuck = 0;
	}
	constexpr double BesideHouse = 1000.;
	const auto* const left = FindNearest<AQPBuildableDockingStation>(
		[&](const AQPBuildableDockingStation* other) {
			return other != &thing && other->FindDockArea() && FVector::Dist2D(other->GetWorldDockPosition(), here) < BesideHouse;
		});
	if (left)
	{
		if (!BackOut(*truck))
		{
			DriveTo(FindFreeWay(*truck, FindDockEnd(*left->FindDockArea(), truck->GetActorForwardVector())), true);
		}
		return false;
	}
	const AQPBuildableDockingStation* const station = Cast<AQPBuildableDockingStation>(&thing);
	const UBoxComponent* const dock = station ? station->FindDockArea() : nullptr;
	FVector place = dock ? dock->GetComponentLocation() : GetThingBox(thing).GetClosestPointTo(here);
	const AQPDrivingTargetList* const route = truck->IsRecording() ? truck->FindTargetList() : nullptr;
	const AQPTargetPoint* const beginning = route ? route->GetFirstTarget() : nullptr;
	if (beginning && FVector::Dist2D(beginning->GetActorLocation(), place) < FromHere)
	{
		place = beginning->GetActorLocation();
	}
	// Belts may shut the near end.
	const bool isNearEndShut = NumStuck > 1;
	const FVector end = dock ? FindDockEnd(*dock, isNearEndShut ? place - here : here - place) : place;
	// From its side the way leads through the house.
	const FVector along = (end - place).GetSafeNormal2D();
	const FVector way = (here - place) * FVector(1, 1, 0);
	const double aside = (way - along * (way | along)).Size();
	const bool isInLine = aside < AtDock + (way | along) / 2;
	Way.IsBeforeDock = !dock || (isInLine && (Way.IsBeforeDock || FVector::Dist2D(here, end) < Near));
	const bool isThere = Way.IsBeforeDock && FVector::Dist2D(here, place) < (dock ? AtDock : Near);
	if (isThere)
	{
		for (const FKey& key : {EKeys::W, EKeys::A, EKeys::S, EKeys::D})
		{
			Hold(key, false);
		}
	}
	else if (!BackOut(*truck))
	{
		const FVector next = Way.IsBeforeDock ? place : end;
		// The thing itself is no obstacle.
		DriveTo(Way.IsBeforeDock && !dock ? next : FindFreeWay(*truck, next), true);
		// Who only lets the pedal go rolls past the place, and maybe into a lake.
		constexpr double Braking = 400.;
		constexpr double Slow = 400.;
		const double speed = truck->GetVelocityVector() | truck->GetActorForwardVector();
		if (speed > Slow && speed * speed - Slow * Slow > 2 * Braking * FVector::Dist2D(here, next))
		{
			Hold(EKeys::W, false);
			Hold(EKeys::S, true);
		}
	}
	Hold(EKeys::SpaceBar, isThere);
	return isThere && FMath::Abs(truck->GetSpeedInKMH()) < Stands;
}

bool FSamplePerson::BackOut(const AQPWheeledVehicle& truck)
{
	constexpr double NoRoomToTurn = 600.;
	constexpr double Elsewhere = 2500.;
	constexpr float SecondsMoreEachTime = 2.f;
	constexpr int32 MostTries = 4;
	constexpr int32 StandsInKMH = 2;
	const FHitResult obstacle =
		BackTime <= 0.f && FMath::Abs(truck.GetSpeedInKMH()) < StandsInKMH ? FindObstacle(truck) : FHitResult();
	if (obstacle.bBlockingHit && obstacle.Distance < NoRoomToTurn)
	{
		const FVector place = truck.GetActorLocation();
		const bool isSamePlace = FVector::Dist2D(StuckPlace, place) < Elsewhere;
		NumStuck = isSamePlace ? FMath::Min(NumStuck + 1, MostTries) : 1;
		StuckPlace = isSamePlace ? StuckPlace : place;
		BackTime = SecondsMoreEachTime * float(NumStuck);
	}
	BackTime -= DeltaSeconds;
	const bool isBacking = BackTime > 0.f;
	if (isBacking)
	{
		for (const FKey& key : {EKeys::W, EKeys::A, EKeys::D, EKeys::SpaceBar})
		{
			Hold(key, false);
		}
		Hold(EKeys::S, true);
	}
	return isBacking;
}

void FSamplePerson::DriveTo(const FVector& place, bool isDock)
{
	constexpr double Straight = 5;
	constexpr double Sharp = 20;
	constexpr int32 SlowInKMH = 15;
	constexpr int32 StandsInKMH = 2;
	constexpr double NearDock = 2000;
	constexpr float UntilItIsStuck = 3.f;
	constexpr float Backwards = 2.f;
	const AQPWheeledVehicle* const truck = CastChecked<AQPWheeledVehicle>(Player->GetPawn());
	// Something is in the way, or it has missed the place.
	const bool isBacking = StuckTime > UntilItIsStuck;
	StuckTime = isBacking || FMath::Abs(truck->GetSpeedInKMH()) < StandsInKMH ? StuckTime + DeltaSeconds : 0.f;
	StuckTime = StuckTime > UntilItIsStuck + Backwards ? 0.f : StuckTime;
	const double bend =
		FRotator::NormalizeAxis((place - truck->GetActorLocation()).Rotation().Yaw - truck->GetActorRotation().Yaw);
	Hold(EKeys::A, isBacking ? bend > Straight : bend < -Straight);
	Hold(EKeys::D, isBacking ? bend < -Straight : bend > Straight);
	const bool mayBeFast = FMath::Abs(bend) < Sharp && !(isDock && FVector::Dist2D(place, truck->GetActorLocation()) < NearDock);
	Hold(EKeys::S, isBacking);
	Hold(EKeys::W, !isBacking && (mayBeFast || truck->GetSpeedInKMH() < SlowInKMH));
}
