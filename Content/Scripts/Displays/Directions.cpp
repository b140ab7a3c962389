#include "Directions.h"

#include "GameFramework/Pawn.h"
#include "Vehicles/QPVehicle.h"

FString TellDirection(const APawn& pawn, const FVector& place)
{
	static const TCHAR* const Names[] = {TEXT("ahead"), TEXT("ahead to the right"), TEXT("to the right"),
		TEXT("behind to the right"), TEXT("behind"), TEXT("behind to the left"), TEXT("to the left"), TEXT("ahead to the left")};
	constexpr int32 NumNames = 8;
	// Belts can lead over the player's head.
	constexpr double AStep = 50.;
	const FVector way = place - pawn.GetActorLocation();
	if (way.Size2D() < AStep && FMath::Abs(way.Z) > AStep)
	{
		return way.Z > 0 ? TEXT("above") : TEXT("below");
	}
	const double heading = pawn.IsA<AQPVehicle>() ? pawn.GetActorRotation().Yaw : pawn.GetViewRotation().Yaw;
	const double turn = way.Rotation().Yaw - heading;
	return Names[(FMath::RoundToInt(turn * NumNames / 360.) % NumNames + NumNames) % NumNames];
}

FString TellWay(const APawn& pawn, const FVector& place)
{
	constexpr double Meter = 100.;
	return FString::Printf(TEXT("%.0f m %s"), FVector::Dist(pawn.GetActorLocation(), place) / Meter, *TellDirection(pawn, place));
}

const TCHAR* TellSideOf(const APawn& pawn, const AActor& thing, const FVector& offset)
{
	constexpr double Clearly = 25.;
	// Does not depend on the view, because players may look elsewhere later.
	const FRotator heading(0, (thing.GetActorLocation() - pawn.GetActorLocation()).Rotation().Yaw, 0);
	const FVector seen = heading.UnrotateVector(offset);
	return seen.Size2D() < Clearly                   ? TEXT("middle")
		   : FMath::Abs(seen.Y) > FMath::Abs(seen.X) ? (seen.Y < 0 ? TEXT("left") : TEXT("right"))
		   : seen.X < 0                              ? TEXT("near")
													 : TEXT("far");
}

constexpr double Far = 1e6;

FString TellArrivals(const APawn& pawn, const AActor& station)
{
	return TellDirection(pawn, station.GetActorLocation() - station.GetActorForwardVector() * Far);
}

FString TellGuardedWay(const APawn& pawn, const AActor& signal)
{
	return TellDirection(pawn, signal.GetActorLocation() + signal.GetActorForwardVector() * Far);
}

FString TellSwitchPosition(int32 position, int32 numPositions)
{
	// Positions are sorted from left to right.
	return position == 0 ? TEXT("to the left") : position == numPositions - 1 ? TEXT("to the right") : TEXT("straight ahead");
}
