#include "SampleWay.h"

#include "Character/QPCharacterPlayer.h"
#include "Components/CapsuleComponent.h"
#include "Containers/Set.h"
#include "Conveyors/QPBuildableConveyorBase.h"
#include "Decor/Portals/QPBuildablePortalBase.h"
#include "Decor/QPBuildableDoor.h"
#include "Decor/QPBuildableFoundation.h"
#include "Decor/QPBuildableLadder.h"
#include "Engine/BlockingVolume.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "GameFramework/CharacterMovementComponent.h"
#include "GameFramework/PhysicsVolume.h"
#include "Math/IntPoint.h"
#include "Misc/Optional.h"
#include "ThingNames.h"

namespace
{
	constexpr double Step = 50.;
	/** Step length for paths around long obstacles, such as trains. */
	constexpr double LongStep = 200.;
	constexpr int32 MostPlaces = 4000;
	/** Stands for the player's own location, which is usually between the cells of the grid. */
	constexpr FIntPoint Here(TNumericLimits<int32>::Max(), TNumericLimits<int32>::Max());

	/** Place where a player can stand or swim. */
	struct FGround
	{
		/** Location of the shape that stands for the player. */
		FVector Location = FVector::ZeroVector;
		/** True on a belt, which carries players away. */
		bool IsBelt = false;
		/** True if the player has to jump to get there. */
		bool IsHigh = false;
		/** True in deep water. */
		bool IsWet = false;
		/** True on top of a high wall or beam, where the player would have to balance. */
		bool IsNarrow = false;
		/** True if the player has dropped there from a height that is too high to jump back. */
		bool IsDeep = false;
		/** True at the player's own location. */
		bool IsStart = false;
		/** True at the player's own location if only the edge of something supports the player, for example after a jump onto a floor. */
		bool IsOnEdge = false;
	};

	struct FPlace
	{
		FIntPoint Cell;
		FGround Ground;
		int32 Before;
		double Length;
		/** True if the player has to swim or cross a belt to get there. For players who swim already, true if this place is in deep water. */
		bool IsHard;
		/** Like IsHard, but false if only belts are in the way. */
		bool IsWet;
		/** True if the player cannot go back the same way. */
		bool IsOneWay;
	};

	/** Quality of the place where a path ends. */
	enum class EEnd
	{
		/** No path leads to the object. The path ends as near as possible. */
		None,
		/** The player has to swim or to cross a belt. */
		Hard,
		Easy,
		Best
	};

	struct FFoundWay : FSampleStep
	{
		EEnd End = EEnd::None;
		/** True if the search ended before it had checked all places. */
		bool IsLost = false;
	};

	/** Places that are free, but that a player should avoid: deep water, open portals, ladders, and the sides of doors that open by themselves. */
	class FPitfalls
	{
	public:
		explicit FPitfalls(const AQPCharacterPlayer& body)
			: Params(TEXT("SampleWay"), false, &body), World(*body.GetWorld()), Start(body.GetActorLocation())
		{
			float radius, halfHeight;
			body.GetCapsuleComponent()->GetScaledCapsuleSize(radius, halfHeight);
			for (const APhysicsVolume* const volume : TActorRange<APhysicsVolume>(body.GetWorld()))
			{
				if (volume->bWaterVolume)
				{
					Waters.Add({volume, volume->GetComponentsBoundingBox()});
				}
			}
			for (const AQPBuildableDoor* const door : TActorRange<AQPBuildableDoor>(body.GetWorld()))
			{
				// Such a door opens as soon as somebody is near. The leaves of other doors do not block players.
				if (door->CanBeLocked() && door->GetDoorState() == EDoorState::DS_Closed &&
					door->GetCurrentDoorConfiguration() == EDoorConfiguration::DC_Auto)
				{
					Params.AddIgnoredActor(door);
					Doors.Add(door->GetActorTransform());
				}
			}
			for (const AQPBuildableLadder* const ladder : TActorRange<AQPBuildableLadder>(body.GetWorld()))
			{
				Ladders.Add(ladder->GetComponentsBoundingBox().ExpandBy(FVector(radius, radius, 0)));
			}
			for (const AQPBuildablePortalBase* const portal : TActorRange<AQPBuildablePortalBase>(body.GetWorld()))
			{
				portal->ForEachComponent<UPrimitiveComponent>(false,
					[&](const UPrimitiveComponent* part)
					{
						const FBox box = part->Bounds.GetBox().ExpandBy(FVector(radius, radius, halfHeight));
						if (portal->IsPortalTraversable() && part->GetFName() == AQPBuildablePortalBase::SurfaceName &&
							!box.IsInside(body.GetActorLocation()))
						{
							Portals.Add(box);
						}
					});
			}
		}

		/** Returns true in an open portal, at a ladder, and beside the middle of a closed door, where the door does not notice the player. */
		bool IsShut(const FVector& location) const
		{
			constexpr double Middle = 150., HalfDoor = 450., Depth = 70., Height = 500.;
			const FBox middle(FVector(-Depth, -Middle, 0), FVector(Depth, Middle, Height));
			const FBox whole(FVector(-Depth, -HalfDoor, 0), FVector(Depth, HalfDoor, Height));
			const auto isAside = [&](const FTransform& door)
			{
				const FVector place = door.InverseTransformPosition(location);
				return whole.IsInside(place) && !middle.IsInside(place);
			};
			// Players climb a ladder as soon as they walk against it, but they can walk away from it.
			const auto isTowardLadder = [&](const FBox& box) {
				return box.IsInside(location) &&
					   FVector::Dist2D(box.GetCenter(), location) < FVector::Dist2D(box.GetCenter(), Start);
			};
			return Ladders.ContainsByPredicate(isTowardLadder) ||
				   Portals.ContainsByPredicate([&location](const FBox& box) { return box.IsInside(location); }) ||
				   Doors.ContainsByPredicate(isAside);
		}
		/**
		 * Returns the height of the water's surface if the water there is so deep that the player might be unable to step out of it.
		 *
		 * @param toFeet   distance from the location down to the player's feet, which have to be in the water
		 */
		TOptional<double> FindDeepWater(const FVector& location, double toFeet) const
		{
			constexpr double Shallow = 30.;
			constexpr double Deep = 1000.;
			const auto isThere = [&](const FWater& water)
			{
				return location.X > water.Box.Min.X && location.X < water.Box.Max.X && location.Y > water.Box.Min.Y &&
					   location.Y < water.Box.Max.Y && location.Z > water.Box.Min.Z && location.Z - toFeet < water.Box.Max.Z;
			};
			const FWater* const found = Waters.FindByPredicate(isThere);
			if (!found)
			{
				return {};
			}
			FHitResult hit;
			const FVector bottom = location - FVector(0, 0, Deep);
			const bool hasFloor = World.LineTraceSingleByChannel(hit, location, bottom, ECC_Pawn, Params);
			const FVector knee = (hasFloor ? hit.ImpactPoint : bottom) + FVector(0, 0, Shallow);
			const bool isDeep =
				Waters.ContainsByPredicate([&knee](const FWater& water) { return water.Volume->EncompassesPoint(knee); });
			return isDeep ? TOptional<double>(found->Box.Max.Z) : TOptional<double>();
		}
		/** For collision queries. Ignores the player. */
		FCollisionQueryParams Params;

	private:
		struct FWater
		{
			const APhysicsVolume* Volume;
			FBox Box;
		};
		const UWorld& World;
		/** Location of the player. */
		const FVector Start;
		TArray<FWater> Waters;
		TArray<FBox> Portals;
		TArray<FBox> Ladders;
		TArray<FTransform> Doors;
	};

	/** What a search assumes about the player. */
	struct FManner
	{
		double Stride = Step;
		/** Distance that the player keeps from walls. Negative if the player touches one. */
		float Margin = 4.f;
		bool IsCrouching = false;
		/** True to ignore people and vehicles. Used to find out whether only they are in the way. */
		bool IsThroughOthers = false;
	};

	/** Checks where a player can walk. */
	class FSurroundings
	{
	public:
		FSurroundings(const AQPCharacterPlayer& body, const FBox& thing, const FPitfalls& pitfalls, const FVector& gridStart,
			const FManner& manner)
			: Stride(manner.Stride)
			, IsSwimming(body.GetCharacterMovement()->IsSwimming())
			, IsCrouching(manner.IsCrouching)
			, IsFlying(body.GetCharacterMovement()->IsFlying())
			, GridStart(gridStart)
			, Pitfalls(pitfalls)
			, World(*body.GetWorld())
			, Thing(thing)
			, Eyes(body.GetPawnViewLocation().Z)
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
			HighestJump = FMath::Square(movement.GetMaxJumpZVelocity()) / (2 * gravity) + movement.MaxStepHeight / 2;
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

		FIntPoint GetNearestCell(FIntPoint cell) const
		{
			const FVector onGrid = (GetLevelLocation(cell) - GridStart) / Stride;
			return FIntPoint(FMath::RoundToInt(onGrid.X), FMath::RoundToInt(onGrid.Y));
		}
		double GetLength(FIntPoint from, FIntPoint to) const
		{
			return FVector::Dist2D(GetLevelLocation(from), GetLevelLocation(to));
		}
		FGround GetStart() const
		{
			FHitResult hit;
			Sweep(hit, Shape, Start, HighestStep);
			FHitResult ground;
			return {Start, IsBelt(hit), false, IsSwimming, IsNarrow(Start), false, true, !FindGround(ground, Start, NearlyLevel)};
		}
		TOptional<FGround> Follow(const FGround& from, FIntPoint cell) const { return Follow(from, GetLevelLocation(cell)); }
		double GetDistance(FIntPoint cell) const
		{
			const FVector location = GetLevelLocation(cell);
			return FVector::Dist2D(Thing.GetClosestPointTo(location), location);
		}
		/** Returns true if the player can walk straight to this place, without additional effort. */
		bool IsWayFree(const FGround& place) const
		{
			constexpr double SameHeight = 50.;
			const TOptional<FGround> end = Follow(GetStart(), place.Location);
			return end && FMath::Abs(end->Location.Z - place.Location.Z) < SameHeight && !end->IsHigh &&
				   end->IsBelt <= place.IsBelt && (IsSwimming || end->IsWet <= place.IsWet);
		}
		/** Returns true if the goal is a location that is occupied. */
		bool IsTaken() const
		{
			const FVector place(Thing.GetCenter().X, Thing.GetCenter().Y, Start.Z);
			return Thing.GetSize().IsZero() && IsBlocked(place);
		}
		/**
		 * Returns true if a player who jumps or drops there, and runs on in this direction, is not hurt by a fall. A wall ends the run, but
		 * not a low railing. Also checks the directions beside it, because players cannot steer exactly in the air.
		 *
		 * @param start   location of the shape at the highest point of the player's path
		 */
		bool HasRunOut(const FVector& start, const FVector& direction, double length) const
		{
			constexpr double Aside = 25.;
			for (const double turn : {0., Aside, -Aside})
			{
				const FVector way = FRotator(0, turn, 0).RotateVector(direction.GetSafeNormal2D());
				FHitResult wall;
				const bool hasWall = World.SweepSingleByChannel(
					wall, start, start + way * length, FQuat::Identity, ECC_Pawn, Slim, Params, Response);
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
		const FVector& GetStartLocation() const { return Start; }
		FVector GetEyes(const FVector& location) const { return FVector(location.X, location.Y, Eyes + location.Z - Start.Z); }

		const double Stride;
		const bool IsSwimming;

	private:
		FVector GetLevelLocation(FIntPoint cell) const
		{
			return cell == Here ? Start : FVector(GridStart.X + cell.X * Stride, GridStart.Y + cell.Y * Stride, Start.Z);
		}
		static bool IsBelt(const FHitResult& hit) { return hit.GetActor() && hit.GetActor()->IsA<AQPBuildableConveyorBase>(); }
		static bool IsFloor(const FHitResult& hit)
		{
			const AActor* const thing = FindThing(hit);
			return thing && thing->IsA<AQPBuildableFoundation>();
		}
		static bool IsTerrain(const FHitResult& hit) { return hit.GetActor() && hit.GetActor()->IsA<ABlockingVolume>(); }
		bool IsBlocked(const FVector& location) const
		{
			return World.OverlapBlockingTestByChannel(location, FQuat::Identity, ECC_Pawn, Shape, Params, Response);
		}
		bool Sweep(FHitResult& outHit, const FCollisionShape& shape, const FVector& start, double depth) const
		{
			return World.SweepSingleByChannel(
				outHit, start, start - FVector(0, 0, depth), FQuat::Identity, ECC_Pawn, shape, Params, Response);
		}
		/** Returns the height of the shape's center above the player's feet. */
		double GetHeight() const { return Shape.GetCapsuleHalfHeight() + HighestStep; }
		/** Finds the ground below the center of the shape, if it is not deeper below the feet than `deepestFall`. */
		bool FindGround(FHitResult& outHit, const FVector& location, double deepestFall) const
		{
			const FVector end = location - FVector(0, 0, GetHeight() + deepestFall);
			return World.LineTraceSingleByChannel(outHit, location, end, ECC_Pawn, Params, Response);
		}
		/** Returns true if there is an abyss on both sides of a player who stands there. */
		bool IsNarrow(const FVector& location) const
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
			return (isFree(location + along) && isFree(location - along)) ||
				   (isFree(location + across) && isFree(location - across));
		}
		/** Walks straight to the location. Returns nothing if the player cannot get there. */
		TOptional<FGround> Follow(const FGround& from, const FVector& end) const
		{
			const FVector way = (end - from.Location) * FVector(1, 1, 0);
			const int32 numSteps = FMath::Max(FMath::RoundToInt(way.GetAbsMax() / Step), 1);
			FGround ground = from;
			bool isBelt = false, isHigh = false, isWet = false, isDeep = false;
			for (int32 step = 1; step <= numSteps; ++step)
			{
				const FVector next = from.Location + way * (double(step) / numSteps);
				if (!MakeStep(ground, FVector(next.X, next.Y, ground.Location.Z)))
				{
					return {};
				}
				isBelt |= ground.IsBelt;
				isHigh |= ground.IsHigh;
				isWet |= ground.IsWet;
				isDeep |= ground.IsDeep;
			}
			return FGround{ground.Location, isBelt, isHigh, isWet, ground.IsNarrow, isDeep};
		}
		/** Moves `ground` to a location beside it. Returns false if the player cannot get there, or would be hurt by the fall. */
		bool MakeStep(FGround& ground, const FVector& location) const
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
		/** The shape is lowered from the current height until it rests on something, as the player's feet would. */
		bool Walk(FGround& ground, const FVector& location) const
		{
			// Players stand a little higher than the search expects. Without this margin, they would walk to a place from where they can jump
			// down, find there that it is too high, and go back and forth.
			const double deepestFall = DeepestFall + (ground.IsStart ? Step / 2 : 0.);
			// If the ground is level, a line trace is enough, which is faster.
			const FVector feet(0, 0, GetHeight());
			FHitResult hit;
			const bool isAboveGround = FindGround(hit, location, deepestFall);
			const bool isLevel =
				isAboveGround && FMath::Abs(hit.Distance - feet.Z) < NearlyLevel && !IsBlocked(hit.ImpactPoint + feet);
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
			ground = {isWet && !isRising ? afloat : place, IsBelt(hit), false, isWet, isNarrow, isDeep};
			return true;
		}
		/** Like Walk, but onto a floor or belt that is too high to step on. */
		bool Jump(FGround& ground, const FVector& location) const
		{
			const FVector rise(0, 0, HighestJump - HighestStep);
			FHitResult hit;
			const bool hasTop = !IsCrouching && !ground.IsWet && Sweep(hit, Shape, location + rise, rise.Z) && !hit.bStartPenetrating &&
								hit.ImpactPoint.Z < location.Z - GetHeight() + HighestJump &&
								(IsBelt(hit) || (!ground.IsBelt && IsFloor(hit)));
			const FVector place = hit.Location + FVector(0, 0, HighestStep);
			if (!hasTop || IsBlocked(place) || !HasRunOut(place, location - ground.Location, RunOut))
			{
				return false;
			}
			ground = {place, IsBelt(hit), true};
			return true;
		}

		/** Greatest difference in height between places that count as level. */
		static constexpr double NearlyLevel = 25.;
		/** Distance within which players can stop after a jump, or after a drop from a belt. */
		static constexpr double RunOut = 500.;
		const bool IsCrouching;
		const bool IsFlying;
		const FVector GridStart;
		const FPitfalls& Pitfalls;
		const UWorld& World;
		const FBox Thing;
		const double Eyes;
		const FCollisionQueryParams& Params = Pitfalls.Params;
		FCollisionResponseParams Response;
		/** The upper part of the player's capsule. Its lower end is above everything that the player can step onto. */
		FCollisionShape Shape;
		/** Like Shape, but narrower. */
		FCollisionShape Slim;
		/** Height of the shape above the feet. */
		double HighestStep;
		/** Height of the highest edge onto which a player can jump. The lower end of the capsule is round and slides over it. */
		double HighestJump;
		/** Height from which the player can fall without being hurt, even if it is half a step more. */
		double DeepestFall = 0.;
		FVector Start;
	};
}

static FFoundWay FindWay(const FSurroundings& around, double reach, TFunctionRef<bool(const FVector&)> isEnough,
	TFunctionRef<bool(const FVector&)> isBetter)
{
	constexpr double AFewSteps = 2000.;
	/** Limits for steps, in cells. They matter for the first step, because the player is somewhere between the cells. */
	constexpr double ShortestStep = 0.4;
	constexpr double LongestStep = 1.5;
	/** Cost factor for water and belts. Players cannot get out of the water at every shore, and belts carry them away. */
	constexpr double Effort = 5.;
	TArray<FPlace> places = {{Here, around.GetStart(), INDEX_NONE, 0., around.IsSwimming, around.IsSwimming, false}};
	// Floors may lie above each other, so the search remembers cells together with their storey.
	const auto getSpot = [&places](FIntPoint cell, const FGround& ground)
	{
		// Less than the height of a player. Otherwise, the search might take a place on a ramp for the one below the ramp.
		constexpr double Storey = 150.;
		const double height = ground.Location.Z - places[0].Ground.Location.Z;
		return FIntVector(cell.X, cell.Y, FMath::RoundToInt(height / Storey));
	};
	TSet<FIntVector> known = {getSpot(Here, places[0].Ground)}, blocked;
	/** A place, or a step to another cell. Steps are checked only when they are the next, because a direct path needs few of them. */
	struct FOpen
	{
		/** Estimated length of the whole path. */
		double Length;
		int32 Place;
		/** Not set for a place. */
		TOptional<FIntPoint> Next = {};
		bool operator<(const FOpen& other) const { return Length < other.Length; }
	};
	TArray<FOpen> open = {{around.GetDistance(places[0].Cell), 0}};
	int32 end = 0;
	EEnd found = EEnd::None;
	double longest = UE_BIG_NUMBER;
	for (FOpen next; !open.IsEmpty() && places.Num() < MostPlaces;)
	{
		open.HeapPop(next, false);
		if (next.Length > longest)
		{
			break;
		}
		const FPlace place = places[next.Place];
		if (next.Next)
		{
			const FIntPoint cell = *next.Next;
			const FIntVector level(cell.X, cell.Y, FMath::RoundToInt(place.Ground.Location.Z / 10));
			if (known.Contains(getSpot(cell, place.Ground)) || blocked.Contains(level))
			{
				continue;
			}
			const TOptional<FGround> ground = around.Follow(place.Ground, cell);
			if (!ground && around.Stride <= Step)
			{
				blocked.Add(level);
			}
			if (ground && !known.Contains(getSpot(cell, *ground)))
			{
				known.Add(getSpot(cell, *ground));
				const bool isWet = ground->IsWet || (place.IsWet && !around.IsSwimming);
				const bool isHard = isWet || ground->IsBelt || (place.IsHard && !around.IsSwimming);
				const bool isOneWay = place.IsOneWay || ground->IsDeep || (ground->IsWet && !around.IsSwimming);
				const double length = place.Length +
									  around.GetLength(place.Cell, cell) *
										  ((ground->IsWet && !around.IsSwimming) || ground->IsBelt ? Effort : 1.) +
									  (ground->IsHigh && !ground->IsBelt ? AFewSteps : 0.);
				open.HeapPush({length + around.GetDistance(cell),
					places.Add({cell, *ground, next.Place, length, isHard, isWet, isOneWay})});
			}
			continue;
		}
		const double distance = around.GetDistance(place.Cell);
		// Does not enter the water or drop from a floor only to get a little nearer.
		const bool isVain = place.Ground.IsBelt || (place.IsOneWay && distance < AFewSteps);
		end = found == EEnd::None && !isVain && distance < around.GetDistance(places[end].Cell) ? next.Place : end;
		const FVector eyes = around.GetEyes(place.Ground.Location);
		const EEnd kind = distance >= reach || place.Ground.IsBelt ? EEnd::None
						  : place.IsHard                           ? EEnd::Hard
						  : isBetter(eyes)                         ? EEnd::Best
																   : EEnd::Easy;
		if (kind > found && isEnough(eyes))
		{
			end = next.Place;
			found = kind;
			longest = found == EEnd::Hard ? longest : FMath::Min(longest, next.Length + AFewSteps);
			if (found == EEnd::Best)
			{
				break;
			}
		}
		const FIntPoint middle = around.GetNearestCell(place.Cell);
		for (int32 side = 0; side < 9; ++side)
		{
			const FIntPoint cell = middle + FIntPoint(side % 3 - 1, side / 3 - 1);
			const double step = around.GetLength(place.Cell, cell);
			if (step > ShortestStep * around.Stride && step < LongestStep * around.Stride &&
				!known.Contains(getSpot(cell, place.Ground)))
			{
				open.HeapPush({place.Length + step + around.GetDistance(cell), next.Place, cell});
			}
		}
	}
	const int32 last = end;
	// Players stand close to a belt or floor before they jump onto it, and cross a belt by the shortest way.
	bool isHigh = false;
	int32 first = 0;
	for (int32 place = end; place > 0; place = places[place].Before)
	{
		const int32 before = places[place].Before;
		const FGround& ground = places[place].Ground;
		const bool isOnto = ground.IsBelt ? !places[before].Ground.IsBelt : ground.IsHigh;
		first = place;
		isHigh = before == 0 && ground.IsHigh;
		end = isOnto ? (before > 0 ? before : end) : !ground.IsBelt && places[before].Ground.IsBelt ? place : end;
	}
	// Jumps straight on only if the player is safe in that direction, too.
	while (isHigh && end != first && !around.Follow(places[0].Ground, places[end].Cell))
	{
		end = places[end].Before;
	}
	// Returns the farthest location that can be reached in a straight line, and at least the first step.
	while (!isHigh && end > 0 && places[end].Before > 0 && !around.IsWayFree(places[end].Ground))
	{
		end = places[end].Before;
	}
	FFoundWay way;
	way.Place = places[end].Ground.Location;
	way.IsLast = end == last;
	way.IsHard = places[last].IsHard;
	way.IsWet = places[last].IsWet;
	way.IsHigh = isHigh;
	way.Eyes = around.GetEyes(places[last].Ground.Location);
	way.End = found;
	way.IsLost = found < EEnd::Easy && places.Num() >= MostPlaces;
	return way;
}

/** Tries several manners of walking until one of them leads to the object. */
static FFoundWay FindWay(const AQPCharacterPlayer& body, const FBox& thing, TFunctionRef<FFoundWay(const FManner&)> find)
{
	// Long steps find the way around a lake or a train. If the goal is far away, they are also faster.
	constexpr double Far = 2500.;
	const FVector here = body.GetActorLocation();
	const bool isFar = FVector::Dist2D(thing.GetClosestPointTo(here), here) > Far;
	FFoundWay longWay = isFar ? find({.Stride = LongStep}) : FFoundWay{};
	if (longWay.End >= EEnd::Easy)
	{
		return longWay;
	}
	const FFoundWay way = find({});
	if (way.IsLost)
	{
		longWay = isFar ? longWay : find({.Stride = LongStep});
		return longWay.End > way.End ? longWay : way;
	}
	if (way.End != EEnd::None || !body.GetCharacterMovement()->IsMovingOnGround())
	{
		return way;
	}
	// The player may stand between a truck and a wall and touch one of them.
	const FFoundWay tightWay = find({.Margin = -1.f});
	if (tightWay.End != EEnd::None)
	{
		return tightWay;
	}
	// Belts that lead to machines on a floor are often a little too low for a standing player. If the goal is far away, the next search
	// begins outside.
	FFoundWay lowWay = find({.IsCrouching = true});
	lowWay.IsLow = true;
	return lowWay.End != EEnd::None || lowWay.IsLost ? lowWay : way;
}

FSampleStep FindSampleWay(const AQPCharacterPlayer& body, const FBox& thing, double reach,
	TFunctionRef<bool(const FVector&)> isEnough, TFunctionRef<bool(const FVector&)> isBetter, const FVector& gridStart)
{
	constexpr double BesideSomebody = 100.;
	const FPitfalls pitfalls(body);
	reach += FSurroundings(body, thing, pitfalls, gridStart, {}).IsTaken() ? BesideSomebody : 0.;
	const auto find = [&](const FManner& manner)
	{
		return FindWay(
			FSurroundings(body, thing, pitfalls, gridStart, manner), FMath::Max(reach, manner.Stride), isEnough, isBetter);
	};
	FFoundWay way = FindWay(body, thing, find);
	// If the search was not complete, there may still be a way from the place that is nearest to the object, but hardly to another storey.
	constexpr double Storey = 300.;
	const bool isComplete = !way.IsLost || FVector::Dist2D(way.Eyes, body.GetActorLocation()) < Step ||
							way.Eyes.Z > thing.Max.Z + Storey || way.Eyes.Z < thing.Min.Z;
	way.IsShut = way.End == EEnd::None && isComplete && find({.IsThroughOthers = true}).End == EEnd::None;
	return way;
}

bool IsSafeToJump(const AQPCharacterPlayer& body, const FVector& direction, float seconds)
{
	constexpr double OverBelt = 75.;
	const FPitfalls pitfalls(body);
	const FSurroundings around(
		body, FBox(body.GetActorLocation(), body.GetActorLocation()), pitfalls, body.GetActorLocation(), {});
	return around.HasRunOut(
		around.GetStartLocation() + FVector(0, 0, OverBelt), direction, seconds * body.GetCharacterMovement()->GetMaxSpeed());
}
