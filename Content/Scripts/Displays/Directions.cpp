#include "Directions.h"

#include "GameFramework/Pawn.h"
#include "Vehicles/QPVehicle.h"

/** Returns true if a place is directly above or below the player, such as a belt over the player's head. */
static bool IsUpright(const FVector& way)
{
	constexpr double AStep = 50.;
	return way.Size2D() < AStep && FMath::Abs(way.Z) > AStep;
}

FString TellDirection(const APawn& pawn, const FVector& place)
{
	static const TCHAR* const Names[] = {TEXT("ahead"), TEXT("ahead to the right"), TEXT("to the right"),
		TEXT("behind to the right"), TEXT("behind"), TEXT("behind to the left"), TEXT("to the left"), TEXT("ahead to the left")};
	constexpr int32 NumNames = 8;
	const FVector way = place - pawn.GetActorLocation();
	if (IsUpright(way))
	{
		return way.Z > 0 ? TEXT("above") : TEXT("below");
	}
	const double heading = pawn.IsA<AQPVehicle>() ? pawn.GetActorRotation().Yaw : pawn.GetViewRotation().Yaw;
	const double turn = way.Rotation().Yaw - heading;
	return Names[(FMath::RoundToInt(turn * NumNames / 360.) % NumNames + NumNames) % NumNames];
}

double GetRise(const APawn& pawn, const FVector& place)
{
	// Players can jump 2 m high, so lower differences do not matter to them. In the distance, nobody sees a storey more or less.
	constexpr double HighestJump = 210.;
	constexpr double Slope = 0.1;
	// The location of a character is its center, but that of a vehicle is near the ground.
	const double feet = pawn.GetActorLocation().Z - (pawn.IsA<AQPVehicle>() ? 0. : pawn.GetSimpleCollisionHalfHeight());
	const double rise = place.Z - feet;
	const double least = FMath::Max(HighestJump, Slope * FVector::Dist2D(pawn.GetActorLocation(), place));
	return FMath::Abs(rise) > least ? rise : 0.;
}

FString TellWay(const APawn& pawn, const FVector& place)
{
	constexpr double Meter = 100.;
	const FVector way = place - pawn.GetActorLocation();
	const double rise = IsUpright(way) ? 0. : GetRise(pawn, place);
	const FString text =
		FString::Printf(TEXT("%.0f m %s"), (rise == 0. ? way.Size() : way.Size2D()) / Meter, *TellDirection(pawn, place));
	return rise == 0.
			   ? text
			   : text + FString::Printf(TEXT(", %.0f m %s"), FMath::Abs(rise) / Meter, rise > 0 ? TEXT("higher") : TEXT("lower"));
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

/** Distance in cm of the place that TellDirection gets for a direction */
static constexpr double Far = 1e6;

FString TellSide(const APawn& pawn, const FVector& direction)
{
	return TellDirection(pawn, pawn.GetActorLocation() + direction * Far).Replace(TEXT("behind"), TEXT("toward you"));
}

FString TellArrivals(const APawn& pawn, const AActor& station)
{
	return TellDirection(pawn, station.GetActorLocation() - station.GetActorForwardVector() * Far);
}

FString TellGuardedWay(const APawn& pawn, const AActor& signal)
{
	return TellSide(pawn, signal.GetActorForwardVector());
}

FString TellSwitchPosition(int32 position, int32 numPositions)
{
	// Positions are sorted from left to right.
	return position == 0 ? TEXT("to the left") : position == numPositions - 1 ? TEXT("to the right") : TEXT("straight ahead");
}

FString TellTurnTo(const APawn& pawn, const FVector& place, double precision)
{
	FVector eyes;
	FRotator view;
	pawn.GetActorEyesViewPoint(eyes, view);
	const FRotator way = (place - eyes).Rotation();
	return FString::Printf(TEXT("\"Press Turn %g %g\""), FMath::GridSnap(FRotator::NormalizeAxis(way.Yaw - view.Yaw), precision),
		FMath::GridSnap(way.Pitch, precision));
}
