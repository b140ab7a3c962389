#include "SampleWay.h"

#include "Character/QPCharacterPlayer.h"
#include "Containers/Set.h"
#include "GameFramework/CharacterMovementComponent.h"
#include "Math/IntPoint.h"
#include "Misc/Optional.h"
#include "SamplePitfalls.h"
#include "SampleSurroundings.h"

// The search begins at the player and checks the cells of a grid, the most promising first (A*). FSampleSurroundings finds out where players
// can walk, drop and jump. These rules decide which path they take:
//
// - Walking around is better than jumping onto a floor, if that is at most 20 m longer.
// - Belts and deep water are worse: players only cross them if there is no other way.
// - Players do not drop from a floor or enter the water only to get a little nearer to a goal that they cannot reach.
// - Players stop before a jump, and jump straight ahead, because they cannot turn in the air.
// - Nothing is remembered from one search to the next. So a path must still look best from each place on it. Otherwise, players would go back
//   and forth.

namespace
{
	constexpr double Step = 50.;
	/** Step length for paths around long obstacles, such as trains. */
	constexpr double LongStep = 200.;
	constexpr int32 MostPlaces = 4000;
	/** Stands for the player's own location, which is usually between the cells of the grid. */
	constexpr FIntPoint Here(TNumericLimits<int32>::Max(), TNumericLimits<int32>::Max());

	struct FPlace
	{
		FIntPoint Cell;
		FSampleGround Ground;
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

	/** The cells whose places a search checks, and the distances between them. */
	struct FGrid
	{
		/** Returns the location at the height of the player. */
		FVector GetLocation(FIntPoint cell) const
		{
			return cell == Here ? Start : FVector(Origin.X + cell.X * Stride, Origin.Y + cell.Y * Stride, Start.Z);
		}
		FIntPoint GetNearestCell(FIntPoint cell) const
		{
			const FVector onGrid = (GetLocation(cell) - Origin) / Stride;
			return FIntPoint(FMath::RoundToInt(onGrid.X), FMath::RoundToInt(onGrid.Y));
		}
		double GetLength(FIntPoint from, FIntPoint to) const { return FVector::Dist2D(GetLocation(from), GetLocation(to)); }
		double GetDistanceToGoal(FIntPoint cell) const
		{
			const FVector location = GetLocation(cell);
			return FVector::Dist2D(Goal.GetClosestPointTo(location), location);
		}

		FVector Origin;
		/** Location of the player. */
		FVector Start;
		FBox Goal;
		double Stride;
	};
}

/**
 * Finds the place on the path to which the player can go straight. `outStop` is the index of the last place on the path, and is replaced.
 * Returns true if the player has to jump there.
 */
static bool FindNextStop(const TArray<FPlace>& places, const FSampleSurroundings& around, int32& outStop)
{
	// Players stand close to a belt or floor before they jump onto it, and cross a belt by the shortest way.
	bool isHigh = false;
	int32 first = 0;
	for (int32 place = outStop; place > 0; place = places[place].Before)
	{
		const int32 before = places[place].Before;
		const FSampleGround& ground = places[place].Ground;
		const bool isOnto = ground.IsBelt ? !places[before].Ground.IsBelt : ground.IsHigh;
		first = place;
		isHigh = before == 0 && ground.IsHigh;
		outStop = isOnto ? (before > 0 ? before : outStop) : !ground.IsBelt && places[before].Ground.IsBelt ? place : outStop;
	}
	// Jumps straight on only if the player lands there safely, and not below that place.
	constexpr double SameHeight = 50.;
	const auto isOnWay = [&](const FSampleGround& ground)
	{
		const TOptional<FSampleGround> end = around.Follow(places[0].Ground, ground.Location);
		return end && end->IsHigh && FMath::Abs(end->Location.Z - ground.Location.Z) < SameHeight;
	};
	while (isHigh && outStop != first && !isOnWay(places[outStop].Ground))
	{
		outStop = places[outStop].Before;
	}
	// Returns the farthest location that can be reached in a straight line, and at least the first step.
	while (!isHigh && outStop > 0 && places[outStop].Before > 0 && !around.IsWayFree(places[outStop].Ground))
	{
		outStop = places[outStop].Before;
	}
	return isHigh;
}

static FFoundWay FindWay(const FSampleSurroundings& around, const FGrid& grid, double reach,
	TFunctionRef<bool(const FVector&)> isEnough, TFunctionRef<bool(const FVector&)> isBetter)
{
	constexpr double AFewSteps = 2000.;
	/** Limits for steps, in cells. They matter for the first step, because the player is somewhere between the cells. */
	constexpr double ShortestStep = 0.4;
	constexpr double LongestStep = 1.5;
	/** Cost factor for water and belts. Players cannot get out of the water at every shore, and belts carry them away. */
	constexpr double Effort = 5.;
	TArray<FPlace> places = {{Here, around.GetStart(), INDEX_NONE, 0., around.IsSwimming, around.IsSwimming, false}};
	// Floors may lie above each other, so the search remembers cells together with their storey.
	const auto getSpot = [&places](FIntPoint cell, const FSampleGround& ground)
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
	TArray<FOpen> open = {{grid.GetDistanceToGoal(places[0].Cell), 0}};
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
			const TOptional<FSampleGround> ground = around.Follow(place.Ground, grid.GetLocation(cell));
			if (!ground && grid.Stride <= Step)
			{
				blocked.Add(level);
			}
			if (ground && !known.Contains(getSpot(cell, *ground)))
			{
				known.Add(getSpot(cell, *ground));
				const bool isWet = ground->IsWet || (place.IsWet && !around.IsSwimming);
				const bool isHard = isWet || ground->IsBelt || (place.IsHard && !around.IsSwimming);
				const bool isOneWay = place.IsOneWay || ground->IsDeep || (ground->IsWet && !around.IsSwimming);
				const double length =
					place.Length +
					grid.GetLength(place.Cell, cell) * ((ground->IsWet && !around.IsSwimming) || ground->IsBelt ? Effort : 1.) +
					(ground->IsHigh && !ground->IsBelt ? AFewSteps : 0.);
				open.HeapPush({length + grid.GetDistanceToGoal(cell),
					places.Add({cell, *ground, next.Place, length, isHard, isWet, isOneWay})});
			}
			continue;
		}
		const double distance = grid.GetDistanceToGoal(place.Cell);
		// Does not enter the water or drop from a floor only to get a little nearer.
		const bool isVain = place.Ground.IsBelt || (place.IsOneWay && distance < AFewSteps);
		// A longer walk has to lead clearly nearer. Around a closed room, players would otherwise run from one place to the next.
		constexpr double Worth = 0.1;
		const bool isNearer =
			distance + place.Length * Worth < grid.GetDistanceToGoal(places[end].Cell) + places[end].Length * Worth;
		end = found == EEnd::None && !isVain && isNearer ? next.Place : end;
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
		const FIntPoint middle = grid.GetNearestCell(place.Cell);
		for (int32 side = 0; side < 9; ++side)
		{
			const FIntPoint cell = middle + FIntPoint(side % 3 - 1, side / 3 - 1);
			const double step = grid.GetLength(place.Cell, cell);
			if (step > ShortestStep * grid.Stride && step < LongestStep * grid.Stride &&
				!known.Contains(getSpot(cell, place.Ground)))
			{
				open.HeapPush({place.Length + step + grid.GetDistanceToGoal(cell), next.Place, cell});
			}
		}
	}
	const int32 last = end;
	const bool isHigh = FindNextStop(places, around, end);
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
static FFoundWay FindWay(const AQPCharacterPlayer& body, const FBox& thing, TFunctionRef<FFoundWay(const FSampleManner&)> find)
{
	// Long steps find the way around a lake or a train. If the goal is far away, they are also faster.
	constexpr double Far = 2500.;
	const FVector here = body.GetActorLocation();
	const bool isFar = FVector::Dist2D(thing.GetClosestPointTo(here), here) > Far;
	// Does not jump onto floors yet, because only short steps find the gaps beside them.
	FFoundWay longWay = isFar ? find({.Stride = LongStep, .CanJumpOntoFloors = false}) : FFoundWay{};
	if (longWay.End >= EEnd::Easy)
	{
		return longWay;
	}
	const FFoundWay way = find({});
	if (way.IsLost)
	{
		// Jumps do not lead to a place that is much higher, and this search takes long.
		constexpr double Storey = 300.;
		const bool mayJump = longWay.End == EEnd::None && thing.Min.Z < here.Z + Storey;
		longWay = !isFar || mayJump ? find({.Stride = LongStep}) : longWay;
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
	const FSamplePitfalls pitfalls(body);
	const FVector here = body.GetActorLocation();
	const FSampleSurroundings usual(body, pitfalls, {});
	const FVector middle(thing.GetCenter().X, thing.GetCenter().Y, usual.GetStart().Location.Z);
	reach += thing.GetSize().IsZero() && usual.IsBlocked(middle) ? BesideSomebody : 0.;
	const auto find = [&](const FSampleManner& manner)
	{
		return FindWay(FSampleSurroundings(body, pitfalls, manner), FGrid{gridStart, here, thing, manner.Stride},
			FMath::Max(reach, manner.Stride), isEnough, isBetter);
	};
	FFoundWay way = FindWay(body, thing, find);
	// If the search was not complete, there may still be a way from the place that is nearest to the object, but hardly to another storey.
	constexpr double Storey = 300.;
	const bool isComplete =
		!way.IsLost || FVector::Dist2D(way.Eyes, here) < Step || way.Eyes.Z > thing.Max.Z + Storey || way.Eyes.Z < thing.Min.Z;
	way.IsShut = way.End == EEnd::None && isComplete && find({.IsThroughOthers = true}).End == EEnd::None;
	way.Edge = way.IsHigh ? TOptional<FVector>() : usual.FindSteepEdge(way.Place);
	return way;
}

bool IsSafeToJump(const AQPCharacterPlayer& body, const FVector& direction, float seconds)
{
	constexpr double OverBelt = 75.;
	const FSamplePitfalls pitfalls(body);
	const FSampleSurroundings around(body, pitfalls, {});
	const FVector start = around.GetStart().Location + FVector(0, 0, OverBelt);
	return around.HasRunOut(start, direction, seconds * body.GetCharacterMovement()->GetMaxSpeed());
}
