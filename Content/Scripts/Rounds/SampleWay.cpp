#include "SampleWay.h"

#include "Character/QPCharacterPlayer.h"
#include "Components/CapsuleComponent.h"
#include "Containers/Set.h"
#include "Conveyors/QPBuildableConveyorBase.h"
#include "Decor/Portals/QPBuildablePortalBase.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "GameFramework/CharacterMovementComponent.h"
#include "GameFramework/PhysicsVolume.h"
#include "Math/IntPoint.h"
#include "Misc/Optional.h"

namespace
{
	constexpr double Step = 50.;
	/** Step length for paths around long obstacles, such as trains. */
	constexpr double LongStep = 200.;
	constexpr int32 MostPlaces = 4000;
	/** Distance that players keep from walls. */
	constexpr float Margin = 4.f;
	/** Stands for the player's own location, which is usually between the cells of the grid. */
	constexpr FIntPoint Here(TNumericLimits<int32>::Max(), TNumericLimits<int32>::Max());

	/** Ground on which a player can stand. */
	struct FGround
	{
		/** Location of the shape that stands for the player. */
		FVector Location = FVector::ZeroVector;
		/** True on a belt, which carries players away. */
		bool IsBelt = false;
		/** True if the player has to jump to get there. */
		bool IsHigh = false;
		/** True if only a part of the shape is above the ground, because the player stands on an edge. */
		bool IsEdge = false;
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
		EEnd End;
		/** True if the search ended before it had checked all places. */
		bool IsLost;
	};

	/** Places that are free, but that a player should avoid: deep water and open portals. */
	class FPitfalls
	{
	public:
		explicit FPitfalls(const AQPCharacterPlayer& body) : Body(body)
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

		bool IsInPortal(const FVector& location) const
		{
			return Portals.ContainsByPredicate([&location](const FBox& box) { return box.IsInside(location); });
		}
		/** Returns true if the water there is so deep that the player might be unable to step out of it. */
		bool IsInWater(const FVector& location) const
		{
			constexpr double Shallow = 30.;
			constexpr double Deep = 1000.;
			const auto isAbove = [&location](const FWater& water)
			{
				return location.X > water.Box.Min.X && location.X < water.Box.Max.X && location.Y > water.Box.Min.Y &&
					   location.Y < water.Box.Max.Y && location.Z > water.Box.Min.Z;
			};
			if (!Waters.ContainsByPredicate(isAbove))
			{
				return false;
			}
			FHitResult hit;
			const FVector bottom = location - FVector(0, 0, Deep);
			const bool hasFloor = Body.GetWorld()->LineTraceSingleByChannel(
				hit, location, bottom, ECC_Pawn, FCollisionQueryParams(TEXT("SamplePitfall"), false, &Body));
			const FVector knee = (hasFloor ? hit.ImpactPoint : bottom) + FVector(0, 0, Shallow);
			return Waters.ContainsByPredicate([&knee](const FWater& water) { return water.Volume->EncompassesPoint(knee); });
		}
		/** Returns true if an open portal is on the straight line, or deep water unless the player swims already. */
		bool LieBetween(const FVector& from, const FVector& to) const
		{
			const int32 numSteps = Waters.IsEmpty() && Portals.IsEmpty() ? 0 : FMath::CeilToInt(FVector::Dist(from, to) / Step);
			for (int32 step = 1; step <= numSteps; ++step)
			{
				const FVector location = FMath::Lerp(from, to, double(step) / numSteps);
				if (IsInPortal(location) || (!IsSwimming && IsInWater(location)))
				{
					return true;
				}
			}
			return false;
		}

	private:
		struct FWater
		{
			const APhysicsVolume* Volume;
			FBox Box;
		};
		const AQPCharacterPlayer& Body;
		const bool IsSwimming = Body.GetCharacterMovement()->IsSwimming();
		TArray<FWater> Waters;
		TArray<FBox> Portals;
	};

	/** Checks where a player can walk. */
	class FSurroundings
	{
	public:
		FSurroundings(const AQPCharacterPlayer& body, const FBox& thing, const FPitfalls& pitfalls, const FVector& gridStart,
			double stride = Step, float margin = Margin, bool isCrouching = false)
			: Stride(stride)
			, IsSwimming(body.GetCharacterMovement()->IsSwimming())
			, GridStart(gridStart)
			, Pitfalls(pitfalls)
			, MaxStep(body.GetCharacterMovement()->MaxStepHeight)
			, OverStones(MaxStep * 0.4f)
			, Body(body)
			, World(*body.GetWorld())
			, Thing(thing)
			, Eyes(body.GetPawnViewLocation().Z)
		{
			float radius, heightNow;
			body.GetCapsuleComponent()->GetScaledCapsuleSize(radius, heightNow);
			const float halfHeight =
				isCrouching ? body.GetCharacterMovement()->GetCrouchedHalfHeight() : body.GetDefaultHalfHeight();
			Shape = FCollisionShape::MakeCapsule(radius + margin, halfHeight - OverStones);
			Slim = FCollisionShape::MakeCapsule(radius - Margin, halfHeight - OverStones);
			const double speed = body.GetCharacterMovement()->GetMaxJumpZVelocity();
			HighestJump = speed * speed / (-2 * body.GetCharacterMovement()->GetGravityZ()) + MaxStep / 2;
			Feet = FVector(0, 0, halfHeight + OverStones);
			Start = body.GetActorLocation() + FVector(0, 0, halfHeight - heightNow + OverStones);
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
			FGround ground{Start};
			FindGround(Start, ground);
			return {Start, ground.IsBelt};
		}
		/** Follows the ground or the surface of the water to the cell. Returns nothing if the player cannot walk there. */
		TOptional<FGround> Follow(const FGround& from, FIntPoint cell) const
		{
			const FVector start = from.Location;
			const FVector end = GetLevelLocation(cell);
			const int32 numSteps = FMath::RoundToInt(Stride / Step);
			FGround ground{start};
			double top = start.Z;
			for (int32 step = 1; step <= numSteps; ++step)
			{
				const FVector next = FMath::Lerp(start, end, double(step) / numSteps);
				if (!FindGround(FVector(next.X, next.Y, ground.Location.Z), ground))
				{
					return {};
				}
				top = FMath::Max(top, ground.Location.Z);
			}
			bool isFree = IsStepFree(start, ground.Location, top);
			if (!isFree && Stride <= Step && !from.IsEdge)
			{
				// Between two cells, the player may stand on the edge of one of them.
				FGround next;
				isFree = FindGround(start + (end - start) * FVector(2, 2, 0), next);
				const bool isUp = next.Location.Z > start.Z;
				ground = {
					FVector(end.X, end.Y, isUp ? next.Location.Z : start.Z), isUp ? next.IsBelt : from.IsBelt, next.IsHigh, true};
				isFree = isFree && IsFree(ground.Location);
			}
			// Does not climb from belts onto machines.
			const bool isClimbing = from.IsBelt && !ground.IsBelt && ground.Location.Z > start.Z;
			return isFree && !isClimbing ? ground : TOptional<FGround>();
		}
		double GetDistance(FIntPoint cell) const
		{
			const FVector location = GetLevelLocation(cell);
			return FVector::Dist2D(Thing.GetClosestPointTo(location), location);
		}
		/** Returns true if the end of the step or its middle is in deep water. */
		bool IsInWater(const FVector& from, const FVector& to) const
		{
			return Pitfalls.IsInWater(to) || Pitfalls.IsInWater((from + to) / 2);
		}
		bool IsWayFree(const FVector& location) const
		{
			FHitResult hit;
			return !World.SweepSingleByChannel(hit, Start, location, FQuat::Identity, ECC_Pawn, Shape, Params) &&
				   !Pitfalls.LieBetween(Start, location);
		}
		/** Returns true if the goal is a location that is occupied. */
		bool IsTaken() const
		{
			const FVector place(Thing.GetCenter().X, Thing.GetCenter().Y, Start.Z);
			return IsPlace && World.OverlapBlockingTestByChannel(place, FQuat::Identity, ECC_Pawn, Shape, Params);
		}
		FVector GetEyes(const FVector& location) const { return FVector(location.X, location.Y, Eyes + location.Z - Start.Z); }

		const double Stride;
		const bool IsSwimming;

	private:
		FVector GetLevelLocation(FIntPoint cell) const
		{
			return cell == Here ? Start : FVector(GridStart.X + cell.X * Stride, GridStart.Y + cell.Y * Stride, Start.Z);
		}
		/** Updates `ground` to this location. In deep water, keeps the height. Returns false if the ground there is too high. */
		bool FindGround(const FVector& location, FGround& ground) const
		{
			constexpr double Deep = 1000.;
			FHitResult hit;
			ground.Location = location;
			if (!World.LineTraceSingleByChannel(hit, location, location - Feet - FVector(0, 0, Deep), ECC_Pawn, Params))
			{
				return true;
			}
			const FVector place = hit.ImpactPoint + Feet;
			const double rise = place.Z - location.Z;
			const bool isBelt = hit.GetActor() && hit.GetActor()->IsA<AQPBuildableConveyorBase>();
			const bool isHigh = rise > MaxStep;
			ground.IsBelt |= isBelt;
			ground.IsHigh |= isHigh;
			ground.Location = rise < 0 && Pitfalls.IsInWater(place) ? location : place;
			return !hit.bStartPenetrating && (!isHigh || (isBelt && rise < HighestJump));
		}
		/**
		 * Sweeps long steps, because obstacles fit between two locations. The shape is slim, so that a player can get away from a wall.
		 *
		 * @param top   greatest height on the way
		 */
		bool IsStepFree(const FVector& from, const FVector& to, double top) const
		{
			const FVector above(to.X, to.Y, top);
			FHitResult hit;
			return IsFree(above) && (to.Z == top || IsFree(to)) &&
				   (Stride <= Step || (!World.SweepSingleByChannel(
										   hit, FVector(from.X, from.Y, top), above, FQuat::Identity, ECC_Pawn, Slim, Params) &&
										  !Pitfalls.IsInPortal((from + to) / 2)));
		}
		bool IsFree(const FVector& location) const
		{
			return !World.OverlapBlockingTestByChannel(location, FQuat::Identity, ECC_Pawn, Shape, Params) &&
				   !Pitfalls.IsInPortal(location);
		}

		const FVector GridStart;
		const FPitfalls& Pitfalls;
		const float MaxStep;
		/** Height by which the capsule is raised and shortened, so that it ignores low obstacles. */
		const float OverStones;

		const AQPCharacterPlayer& Body;
		const UWorld& World;
		const FBox Thing;
		const bool IsPlace = Thing.GetSize().IsZero();
		const double Eyes;
		const FCollisionQueryParams Params{TEXT("SampleWay"), false, &Body};
		FCollisionShape Shape;
		FCollisionShape Slim;
		/** Height of the highest edge onto which a player can jump. The lower end of the capsule is round and slides over it. */
		double HighestJump;
		/** Vector from the ground to the center of the shape. */
		FVector Feet;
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
	TArray<FPlace> places = {{Here, around.GetStart(), INDEX_NONE, 0., around.IsSwimming, around.IsSwimming}};
	// Floors may lie above each other, so the search remembers cells together with their storey.
	const auto getSpot = [&places](FIntPoint cell, const FGround& ground)
	{
		constexpr double Storey = 300.;
		const double height = ground.Location.Z - places[0].Ground.Location.Z;
		return FIntVector(cell.X, cell.Y, FMath::RoundToInt(height / Storey));
	};
	TSet<FIntVector> known = {getSpot(Here, places[0].Ground)};
	// The entry with the shortest estimated path comes first.
	struct FOpen
	{
		double Length;
		int32 Place;
		bool operator<(const FOpen& other) const { return Length < other.Length; }
	};
	TArray<FOpen> open = {{around.GetDistance(places[0].Cell), 0}};
	int32 end = 0;
	EEnd found = EEnd::None;
	double longest = UE_BIG_NUMBER;
	for (FOpen next; !open.IsEmpty() && places.Num() < MostPlaces;)
	{
		open.HeapPop(next);
		if (next.Length > longest)
		{
			break;
		}
		const FPlace place = places[next.Place];
		const double distance = around.GetDistance(place.Cell);
		end = found == EEnd::None && !place.Ground.IsBelt && distance < around.GetDistance(places[end].Cell) ? next.Place : end;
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
			const bool isStep = step > ShortestStep * around.Stride && step < LongestStep * around.Stride;
			const TOptional<FGround> ground =
				isStep && !known.Contains(getSpot(cell, place.Ground)) ? around.Follow(place.Ground, cell) : TOptional<FGround>();
			if (ground && !known.Contains(getSpot(cell, *ground)))
			{
				known.Add(getSpot(cell, *ground));
				const bool isInWater = around.IsInWater(place.Ground.Location, ground->Location);
				const bool isHard = isInWater || ground->IsBelt || (place.IsHard && !around.IsSwimming);
				const bool isWet = isInWater || (place.IsWet && !around.IsSwimming);
				const double length = place.Length + step * ((isInWater && !around.IsSwimming) || ground->IsBelt ? Effort : 1.);
				open.HeapPush(
					{length + around.GetDistance(cell), places.Add({cell, *ground, next.Place, length, isHard, isWet})});
			}
		}
	}
	const int32 last = end;
	// Players stand close to a belt before they jump onto it, and cross it by the shortest way.
	bool isHigh = false;
	for (int32 place = end; place > 0; place = places[place].Before)
	{
		const int32 before = places[place].Before;
		const bool isOnBelt = places[place].Ground.IsBelt;
		isHigh = before == 0 && places[place].Ground.IsHigh;
		end = isOnBelt == places[before].Ground.IsBelt ? end : !isOnBelt ? place : before > 0 ? before : end;
	}
	// Returns the farthest location that can be reached in a straight line, and at least the first step.
	while (!isHigh && end > 0 && places[end].Before > 0 && !around.IsWayFree(places[end].Ground.Location))
	{
		end = places[end].Before;
	}
	return {{places[end].Ground.Location, end == last, places[last].IsHard, places[last].IsWet, false, isHigh}, found,
		found < EEnd::Easy && places.Num() >= MostPlaces};
}

FSampleStep FindSampleWay(const AQPCharacterPlayer& body, const FBox& thing, double reach,
	TFunctionRef<bool(const FVector&)> isEnough, TFunctionRef<bool(const FVector&)> isBetter, const FVector& gridStart)
{
	constexpr double BesideSomebody = 100.;
	const FPitfalls pitfalls(body);
	const FSurroundings around(body, thing, pitfalls, gridStart);
	reach += around.IsTaken() ? BesideSomebody : 0.;
	const FFoundWay way = FindWay(around, reach, isEnough, isBetter);
	if (way.End != EEnd::None && !way.IsLost)
	{
		return way;
	}
	// The goal may be far away, or the player may stand between a truck and a wall and touch one of them.
	constexpr float Touching = -1.f;
	const FSurroundings other(body, thing, pitfalls, gridStart, way.IsLost ? LongStep : Step, way.IsLost ? Margin : Touching);
	const FFoundWay otherWay = FindWay(other, way.IsLost ? FMath::Max(reach, LongStep) : reach, isEnough, isBetter);
	if (otherWay.End > way.End || way.IsLost || !body.GetCharacterMovement()->IsMovingOnGround())
	{
		return otherWay.End > way.End ? otherWay : way;
	}
	// Belts that lead to machines on a floor are often a little too low for a standing player. If the goal is far away, the next search
	// begins outside.
	const FSurroundings below(body, thing, pitfalls, gridStart, Step, Margin, true);
	FFoundWay lowWay = FindWay(below, reach, isEnough, isBetter);
	lowWay.IsLow = true;
	return lowWay.End != EEnd::None || lowWay.IsLost ? lowWay : way;
}
