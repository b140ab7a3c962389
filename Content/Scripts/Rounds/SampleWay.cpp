#include "SampleWay.h"

#include "Character/QPCharacterPlayer.h"
#include "Components/CapsuleComponent.h"
#include "Containers/Set.h"
#include "Decor/Portals/QPBuildablePortalBase.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "GameFramework/CharacterMovementComponent.h"
#include "GameFramework/PhysicsVolume.h"
#include "Math/IntPoint.h"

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

	struct FPlace
	{
		FIntPoint Cell;
		int32 Before;
		double Length;
		/** True if the player has to swim to get there. For players who swim already, true if this place is in deep water. */
		bool IsWet;
	};

	/** Quality of the place where a path ends. */
	enum class EEnd
	{
		/** No path leads to the object. The path ends as near as possible. */
		None,
		InWater,
		Dry,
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
			, OverStones(body.GetCharacterMovement()->MaxStepHeight / 2)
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
		FVector GetLocation(FIntPoint cell) const { return FollowShore(GetLevelLocation(cell)); }
		double GetDistance(FIntPoint cell) const
		{
			const FVector location = GetLevelLocation(cell);
			return FVector::Dist2D(Thing.GetClosestPointTo(location), location);
		}
		bool IsFree(FIntPoint cell) const
		{
			return !World.OverlapBlockingTestByChannel(GetLocation(cell), FQuat::Identity, ECC_Pawn, Shape, Params) &&
				   !Pitfalls.IsInPortal(GetLocation(cell));
		}
		/** Returns true if the end of the step or its middle is in deep water. */
		bool IsInWater(FIntPoint from, FIntPoint to) const
		{
			const FVector end = GetLocation(to);
			return Pitfalls.IsInWater(end) || Pitfalls.IsInWater((GetLocation(from) + end) / 2);
		}
		bool IsWayFree(FIntPoint cell) const
		{
			FHitResult hit;
			return !World.SweepSingleByChannel(hit, Start, GetLocation(cell), FQuat::Identity, ECC_Pawn, Shape, Params) &&
				   !Pitfalls.LieBetween(Start, GetLocation(cell));
		}
		/** Sweeps long steps, because obstacles fit between two locations. The shape is slim, so that a player can get away from a wall. */
		bool IsStepFree(FIntPoint from, FIntPoint to) const
		{
			if (IsSwimming && !IsShoreFlat(from, to))
			{
				return false;
			}
			return Stride <= Step || IsLongStepFree(GetLocation(from), GetLocation(to));
		}
		/** Returns true if the goal is a location that is occupied. */
		bool IsTaken() const
		{
			const FVector place(Thing.GetCenter().X, Thing.GetCenter().Y, Start.Z);
			return IsPlace && World.OverlapBlockingTestByChannel(place, FQuat::Identity, ECC_Pawn, Shape, Params);
		}
		FVector GetEyes(FIntPoint cell) const
		{
			// On the shore, the eyes of a swimmer will be higher than now.
			const FVector location = GetLocation(cell);
			return FVector(location.X, location.Y, Eyes + location.Z - Start.Z);
		}

		const double Stride;
		const bool IsSwimming;

	private:
		FVector GetLevelLocation(FIntPoint cell) const
		{
			return cell == Here ? Start : FVector(GridStart.X + cell.X * Stride, GridStart.Y + cell.Y * Stride, Start.Z);
		}
		/** For swimmers, raises the location to the ground where the shore rises out of the water. */
		FVector FollowShore(const FVector& location) const
		{
			constexpr double HighestShore = 300.;
			if (!IsSwimming)
			{
				return location;
			}
			const FVector feet(0, 0, Body.GetDefaultHalfHeight() + OverStones);
			FHitResult hit;
			const bool isShore =
				World.LineTraceSingleByChannel(hit, location + FVector(0, 0, HighestShore), location - feet, ECC_Pawn, Params);
			return isShore && !hit.bStartPenetrating ? hit.ImpactPoint + feet : location;
		}
		bool IsLongStepFree(const FVector& from, const FVector& to) const
		{
			FHitResult hit;
			return !World.SweepSingleByChannel(hit, from, to, FQuat::Identity, ECC_Pawn, Slim, Params) &&
				   !Pitfalls.IsInPortal((from + to) / 2);
		}
		/** Returns false if the shore is too steep to walk out. */
		bool IsShoreFlat(FIntPoint from, FIntPoint to) const
		{
			const FVector start = GetLevelLocation(from);
			const FVector end = GetLevelLocation(to);
			const int32 numSteps = FMath::CeilToInt(FVector::Dist(start, end) / Step);
			double height = FollowShore(start).Z;
			for (int32 step = 1; step <= numSteps; ++step)
			{
				const double before = Exchange(height, FollowShore(FMath::Lerp(start, end, double(step) / numSteps)).Z);
				if (height - before > 2 * OverStones)
				{
					return false;
				}
			}
			return true;
		}

		const FVector GridStart;
		const FPitfalls& Pitfalls;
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
	/** Cost factor. Prefers paths around a lake, because players cannot get out of the water at every shore. */
	constexpr double EffortOfSwimming = 5.;
	TArray<FPlace> places = {{Here, INDEX_NONE, 0., around.IsSwimming}};
	TSet<FIntPoint> known = {places[0].Cell};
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
		end = found == EEnd::None && distance < around.GetDistance(places[end].Cell) ? next.Place : end;
		const FVector eyes = around.GetEyes(place.Cell);
		const EEnd kind = distance >= reach ? EEnd::None : place.IsWet ? EEnd::InWater : isBetter(eyes) ? EEnd::Best : EEnd::Dry;
		if (kind > found && isEnough(eyes))
		{
			end = next.Place;
			found = kind;
			longest = found == EEnd::InWater ? longest : FMath::Min(longest, next.Length + AFewSteps);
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
			if (!isStep || known.Contains(cell) || !around.IsStepFree(place.Cell, cell))
			{
				continue;
			}
			known.Add(cell);
			if (around.IsFree(cell))
			{
				const bool isInWater = around.IsInWater(place.Cell, cell);
				const bool isWet = isInWater || (place.IsWet && !around.IsSwimming);
				const double length = place.Length + step * (isInWater && !around.IsSwimming ? EffortOfSwimming : 1.);
				open.HeapPush({length + around.GetDistance(cell), places.Add({cell, next.Place, length, isWet})});
			}
		}
	}
	// Returns the farthest location that can be reached in a straight line, and at least the first step.
	const int32 last = end;
	while (end > 0 && places[end].Before > 0 && !around.IsWayFree(places[end].Cell))
	{
		end = places[end].Before;
	}
	return {{around.GetLocation(places[end].Cell), end == last, places[last].IsWet}, found,
		found < EEnd::Dry && places.Num() >= MostPlaces};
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
