#include "SampleSurroundings.h"

#include "Character/QPCharacterPlayer.h"
#include "Components/CapsuleComponent.h"
#include "Conveyors/QPBuildableConveyorBase.h"
#include "Decor/QPBuildableFoundation.h"
#include "Engine/BlockingVolume.h"
#include "Engine/World.h"
#include "GameFramework/CharacterMovementComponent.h"
#include "SamplePitfalls.h"
#include "ThingNames.h"

/** Distance between the places at which a path is checked. */
static constexpr double Step = 50.;
/** Greatest difference in height between places that count as level. */
static constexpr double NearlyLevel = 25.;
/** Distance within which players can stop after a jump, or after a drop from a belt. */
static constexpr double RunOut = 500.;

static bool IsBelt(const FHitResult& hit)
{
	return hit.GetActor() && hit.GetActor()->IsA<AQPBuildableConveyorBase>();
}

static bool IsFloor(const FHitResult& hit)
{
	const AActor* const thing = FindThing(hit);
	return thing && thing->IsA<AQPBuildableFoundation>();
}

static bool IsTerrain(const FHitResult& hit)
{
	return hit.GetActor() && hit.GetActor()->IsA<ABlockingVolume>();
}

FSampleSurroundings::FSampleSurroundings(
	const AQPCharacterPlayer& body, const FSamplePitfalls& pitfalls, const FSampleManner& manner)
	: IsSwimming(body.GetCharacterMovement()->IsSwimming())
	, IsCrouching(manner.IsCrouching)
	, CanJumpOntoFloors(manner.CanJumpOntoFloors)
	, IsFlying(body.GetCharacterMovement()->IsFlying())
	, Pitfalls(pitfalls)
	, World(*body.GetWorld())
	, Eyes(body.GetPawnViewLocation().Z)
	, Params(pitfalls.Params)
{
	const UCharacterMovementComponent& movement = *body.GetCharacterMovement();
	float radius, heightNow;
	body.GetCapsuleComponent()->GetScaledCapsuleSize(radius, heightNow);
	const float halfHeight = manner.IsCrouching ? movement.GetCrouchedHalfHeight() : body.GetDefaultHalfHeight();
	const float halfShape = FMath::Max(halfHeight - movement.MaxStepHeight / 2, radius + manner.Margin);
	Shape = FCollisionShape::MakeCapsule(radius + manner.Margin, halfShape);
	Slim = FCollisionShape::MakeCapsule(radius / 4, halfShape);
	HighestStep = 2 * (halfHeight - halfShape);
	Start = body.GetActorLocation() + FVector(0, 0, 2 * halfHeight - halfShape - heightNow);
	const double gravity = -movement.GetGravityZ();
	// The lower end of the capsule is round and slides over edges.
	HighestJump = FMath::Square(movement.GetMaxJumpZVelocity()) / (2 * gravity) + 0.8 * radius;
	constexpr double Deep = 1000.;
	while (DeepestFall < Deep && body.CalculateFallDamage(float(FMath::Sqrt(2 * gravity * (DeepestFall + Step)))) <= 0)
	{
		DeepestFall += Step / 2;
	}
	if (manner.IsThroughOthers)
	{
		for (const ECollisionChannel channel : {ECC_Pawn, ECC_Vehicle})
		{
			Response.CollisionResponse.SetResponse(channel, ECR_Ignore);
		}
	}
}

FSampleGround FSampleSurroundings::GetStart() const
{
	// Players who just step up are also on an edge for a moment, but only a little above the ground.
	constexpr double AfterJump = 50.;
	FHitResult hit, ground;
	Sweep(hit, Shape, Start, HighestStep);
	return {.Location = Start,
		.IsBelt = IsBelt(hit),
		.IsWet = IsSwimming,
		.IsNarrow = IsNarrow(Start),
		.IsStart = true,
		.IsOnEdge = !FindGround(ground, Start, AfterJump)};
}

TOptional<FSampleGround> FSampleSurroundings::Follow(const FSampleGround& from, const FVector& end) const
{
	const FVector way = (end - from.Location) * FVector(1, 1, 0);
	const int32 numSteps = FMath::Max(FMath::RoundToInt(way.GetAbsMax() / Step), 1);
	FSampleGround ground = from;
	bool isBelt = false, isHigh = false, isWet = false, isDeep = false;
	TOptional<FVector> edge;
	for (int32 step = 1; step <= numSteps; ++step)
	{
		const FVector before = ground.Location;
		const FVector next = from.Location + way * (double(step) / numSteps);
		if (!MakeStep(ground, FVector(next.X, next.Y, ground.Location.Z)))
		{
			return {};
		}
		isBelt |= ground.IsBelt;
		isHigh |= ground.IsHigh;
		isWet |= ground.IsWet;
		isDeep |= ground.IsDeep;
		edge = !edge && before.Z - ground.Location.Z > HighestStep ? before : edge;
	}
	return FSampleGround{.Location = ground.Location,
		.IsBelt = isBelt,
		.IsHigh = isHigh,
		.IsWet = isWet,
		.IsNarrow = ground.IsNarrow,
		.IsDeep = isDeep,
		.Edge = edge};
}

TOptional<FVector> FSampleSurroundings::FindSteepEdge(const FVector& end) const
{
	const TOptional<FSampleGround> ground = Follow(GetStart(), end);
	const bool isSteep = ground && ground->Edge && !HasRunOut(*ground->Edge, end - Start, RunOut);
	return isSteep ? ground->Edge : TOptional<FVector>();
}

bool FSampleSurroundings::IsWayFree(const FSampleGround& place) const
{
	constexpr double SameHeight = 50.;
	const TOptional<FSampleGround> end = Follow(GetStart(), place.Location);
	return end && FMath::Abs(end->Location.Z - place.Location.Z) < SameHeight && !end->IsHigh && end->IsBelt <= place.IsBelt &&
		   (IsSwimming || end->IsWet <= place.IsWet);
}

bool FSampleSurroundings::MakeStep(FSampleGround& ground, const FVector& location) const
{
	if (Pitfalls.IsShut(location))
	{
		return false;
	}
	if (IsFlying)
	{
		ground = {location};
		return !IsBlocked(location);
	}
	return Walk(ground, location) || Jump(ground, location);
}

bool FSampleSurroundings::Walk(FSampleGround& ground, const FVector& location) const
{
	// Players stand a little higher than the search expects. Without this margin, they would walk to a place from where they can jump
	// down, find there that it is too high, and go back and forth.
	const double deepestFall = DeepestFall + (ground.IsStart ? Step / 2 : 0.);
	// If the ground is level, a line trace is enough, which is faster.
	const FVector feet(0, 0, GetHeight());
	FHitResult hit;
	const bool isAboveGround = FindGround(hit, location, deepestFall);
	const bool isLevel = isAboveGround && FMath::Abs(hit.Distance - feet.Z) < NearlyLevel && !IsBlocked(hit.ImpactPoint + feet);
	bool hasGround = isLevel || Sweep(hit, Shape, location, HighestStep + deepestFall);
	// The player cannot climb an edge that only the side of the shape touches, for example beside a stair.
	const bool isAtEdge = hasGround && !isLevel && !ground.IsOnEdge && hit.Location.Z + HighestStep > location.Z &&
						  FVector::Dist2D(hit.ImpactPoint, location) > Slim.GetCapsuleRadius();
	const bool isOnStairs = hit.bStartPenetrating || isAtEdge;
	if (isOnStairs)
	{
		// The shape may touch the step after the next one.
		hasGround = Sweep(hit, Slim, location, HighestStep);
	}
	// The player can cross the gap between two floors, but might fall from an edge.
	constexpr double Gap = 10.;
	hasGround &= isAboveGround || FVector::Dist2D(hit.ImpactPoint, location) < Gap;
	const FVector place = isLevel     ? hit.ImpactPoint + feet
						  : hasGround ? hit.Location + FVector(0, 0, HighestStep)
									  : location - FVector(0, 0, deepestFall);
	const bool isRising = place.Z > location.Z;
	const TOptional<double> surface = Pitfalls.FindDeepWater(place, feet.Z);
	const bool isWet = surface.IsSet();
	// Does not climb from belts onto machines.
	if (hit.bStartPenetrating || !(hasGround || isWet) || (isRising && ground.IsBelt && !IsBelt(hit)) ||
		((isOnStairs || (isRising && !isLevel)) && IsBlocked(place)))
	{
		return false;
	}
	const bool isDrop = ground.IsBelt && !IsBelt(hit) && place.Z < location.Z - NearlyLevel;
	if (isDrop && !HasRunOut(location, location - ground.Location, RunOut))
	{
		return false;
	}
	// Players who are on a wall can walk on, but nobody climbs onto one.
	const bool isOnTop = isLevel || FVector::Dist2D(hit.ImpactPoint, location) < Slim.GetCapsuleRadius();
	const bool isNarrow = isOnTop && !isWet && !IsTerrain(hit) && !IsBelt(hit) && IsNarrow(place);
	if (isNarrow && !ground.IsNarrow)
	{
		return false;
	}
	const FVector afloat(location.X, location.Y, FMath::Min(location.Z, surface.Get(0.) + feet.Z));
	const bool isDeep = !isWet && place.Z < ground.Location.Z - HighestJump;
	ground = {.Location = isWet && !isRising ? afloat : place,
		.IsBelt = IsBelt(hit),
		.IsWet = isWet,
		.IsNarrow = isNarrow,
		.IsDeep = isDeep};
	return true;
}

bool FSampleSurroundings::Jump(FSampleGround& ground, const FVector& location) const
{
	// Players stand a little higher than the search expects. Without this margin, they would not find the edge onto which they want to jump.
	const double margin = ground.IsStart ? 10. : 0.;
	const FVector rise(0, 0, HighestJump - HighestStep);
	FHitResult hit;
	const bool hasTop = !IsCrouching && !ground.IsWet && Sweep(hit, Shape, location + rise, rise.Z + margin) &&
						!hit.bStartPenetrating && hit.ImpactPoint.Z < location.Z - GetHeight() + HighestJump &&
						(IsBelt(hit) || (CanJumpOntoFloors && !ground.IsBelt && IsFloor(hit)));
	const FVector place = hit.Location + FVector(0, 0, HighestStep);
	if (!hasTop || IsBlocked(place) || !HasRunOut(place, location - ground.Location, RunOut))
	{
		return false;
	}
	ground = {.Location = place, .IsBelt = IsBelt(hit), .IsHigh = true};
	return true;
}

bool FSampleSurroundings::HasRunOut(const FVector& start, const FVector& direction, double length) const
{
	constexpr double Aside = 25.;
	for (const double turn : {0., Aside, -Aside})
	{
		const FVector way = FRotator(0, turn, 0).RotateVector(direction.GetSafeNormal2D());
		FHitResult wall;
		const bool hasWall =
			World.SweepSingleByChannel(wall, start, start + way * length, FQuat::Identity, ECC_Pawn, Slim, Params, Response);
		for (double passed = 0.; passed < (hasWall ? wall.Distance : length); passed += Step)
		{
			FHitResult ground;
			const FVector place = start + way * passed;
			if (!FindGround(ground, place, DeepestFall) &&
				!Pitfalls.FindDeepWater(place - FVector(0, 0, DeepestFall), GetHeight()))
			{
				return false;
			}
		}
	}
	return true;
}

bool FSampleSurroundings::IsNarrow(const FVector& location) const
{
	// Players easily get down from anything that is lower.
	constexpr double Deep = 300.;
	// Not parallel to the sides of floors, because a trace finds nothing exactly between two of them.
	constexpr double HalfWidth = 35., Aslant = 10.;
	const FVector down(0, 0, GetHeight() + Deep);
	const auto isFree = [&](const FVector& place)
	{
		FHitResult hit;
		return !World.LineTraceSingleByChannel(hit, place, place - down, ECC_Pawn, Params, Response);
	};
	const FVector along(HalfWidth, Aslant, 0), across(-Aslant, HalfWidth, 0);
	return (isFree(location + along) && isFree(location - along)) || (isFree(location + across) && isFree(location - across));
}

bool FSampleSurroundings::IsBlocked(const FVector& location) const
{
	return World.OverlapBlockingTestByChannel(location, FQuat::Identity, ECC_Pawn, Shape, Params, Response);
}

bool FSampleSurroundings::Sweep(FHitResult& outHit, const FCollisionShape& shape, const FVector& start, double depth) const
{
	return World.SweepSingleByChannel(
		outHit, start, start - FVector(0, 0, depth), FQuat::Identity, ECC_Pawn, shape, Params, Response);
}

bool FSampleSurroundings::FindGround(FHitResult& outHit, const FVector& location, double deepestFall) const
{
	const FVector end = location - FVector(0, 0, GetHeight() + deepestFall);
	return World.LineTraceSingleByChannel(outHit, location, end, ECC_Pawn, Params, Response);
}
