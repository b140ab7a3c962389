#include "SampleTruckWay.h"

#include "Buildables/QPBuildableSubsystem.h"
#include "Buildables/QPDismantleInterface.h"
#include "CollisionShape.h"
#include "Components/BoxComponent.h"
#include "Containers/Set.h"
#include "Engine/OverlapResult.h"
#include "Engine/World.h"
#include "GameFramework/Pawn.h"
#include "InstancedFoliageActor.h"
#include "Math/IntVector.h"
#include "ThingNames.h"
#include "Vehicles/QPBuildableDockingStation.h"
#include "Vehicles/QPDrivingTargetList.h"
#include "Vehicles/QPTargetPoint.h"
#include "Vehicles/QPWheeledVehicle.h"

namespace
{
	constexpr double Step = 250.;
	/** Step length for locations with hardly any room to turn. */
	constexpr double ShortStep = 70.;
	/** Larger than the truck's smallest radius, because a driver with keys steers less precisely. */
	constexpr double TurnRadius = 550.;
	/** Height of the truck's collision box above the ground. Wheels drive over lower obstacles. */
	constexpr double Lowest = 50.;
	constexpr double Highest = 190.;
	/** Maximum difference in height between two locations. */
	constexpr double HighestStep = 200.;

	/** Checks where a truck fits. */
	class FRoom
	{
	public:
		FRoom(const AQPWheeledVehicle& truck, double stride)
			: Stride(stride)
			, World(*truck.GetWorld())
			, Start(FTruckPlace(truck).Location)
			, Params(TEXT("TruckWay"), false, &truck)
		{
			const FBox box = truck.CalculateComponentsBoundingBoxInLocalSpace();
			HalfLength = FMath::Max(box.Max.X, -box.Min.X);
			HalfWidth = FMath::Max(box.Max.Y, -box.Min.Y);
		}

		/** Moves the location onto the ground. Returns false if the truck does not fit there, or if lakes and cliffs are too near. */
		bool FindRoom(const FTruckPlace& from, FTruckPlace& place) const
		{
			// The margin is small near the start of the route, so that a truck that touches a wall can get away from it.
			constexpr double Margin = 35.;
			constexpr double MarginAtFirst = -10.;
			constexpr double MarginPerLength = 0.1;
			const double margin = FMath::Min(MarginAtFirst + FVector::Dist2D(Start, place.Location) * MarginPerLength, Margin);
			// Keeps more distance from shores, because one wheel on the slope pulls the truck down.
			constexpr double FromShore = 3.;
			const FVector ahead = place.GetForward() * (HalfLength + margin * FromShore);
			const FVector aside = FVector(-ahead.Y, ahead.X, 0).GetSafeNormal() * (HalfWidth + margin * FromShore);
			place.Location.Z = from.Location.Z;
			const FVector middle = place.GetMiddle();
			double front = 0., rear = 0.;
			for (const FVector& side : {aside, -aside})
			{
				if (!AddGround(middle + ahead + side, front) || !AddGround(middle - ahead + side, rear))
				{
					return false;
				}
			}
			place.Location.Z = (front + rear) / 4;
			const FRotator slope(FMath::RadiansToDegrees(FMath::Atan2((front - rear) / 2, 2 * ahead.Size())), place.Yaw, 0);
			const FVector half(HalfLength + margin, HalfWidth + margin, (Highest - Lowest) / 2);
			return !World.OverlapBlockingTestByChannel(place.GetMiddle() + FVector(0, 0, (Highest + Lowest) / 2),
				slope.Quaternion(), ECC_Vehicle, FCollisionShape::MakeBox(half), Params);
		}

		/** Returns true if there is also room for an automatic truck, which cuts bends. Has to be called after FindRoom. */
		bool IsWide(const FTruckPlace& place) const
		{
			constexpr double Margin = 180.;
			const FVector half(HalfLength + Margin / 2, HalfWidth + Margin, (Highest - Lowest) / 4);
			return !World.OverlapBlockingTestByChannel(place.GetMiddle() + FVector(0, 0, (Highest + Lowest) / 2),
				FRotator(0, place.Yaw, 0).Quaternion(), ECC_Vehicle, FCollisionShape::MakeBox(half), Params);
		}

		const double Stride;

	private:
		/** Returns false if the ground there is much higher or lower than `place`. */
		bool AddGround(const FVector& place, double& height) const
		{
			const FVector highest(0, 0, HighestStep);
			FHitResult ground;
			const bool isFound = World.LineTraceSingleByChannel(ground, place + highest, place - highest, ECC_Vehicle, Params) &&
								 !ground.bStartPenetrating;
			height += ground.ImpactPoint.Z;
			return isFound;
		}

		const UWorld& World;
		const FVector Start;
		const FCollisionQueryParams Params;
		double HalfLength = 0.;
		double HalfWidth = 0.;
	};

	struct FNode : FTruckPlace
	{
		int32 Before = INDEX_NONE;
		double Length = 0.;
		/** True if Length already contains the extra cost of a location without room for automatic trucks. */
		bool IsNarrow = false;
	};

	/** Entry of the search queue. The one with the shortest estimated route comes first. */
	struct FOpen
	{
		double Length;
		int32 Node;
		bool operator<(const FOpen& other) const { return Length < other.Length; }
	};
}

FTruckPlace::FTruckPlace(const AQPWheeledVehicle& truck) : Yaw(truck.GetActorRotation().Yaw)
{
	Location = truck.GetActorLocation() - GetForward() * AxleBehindMiddle;
}

bool FTruckGoal::IsReached(const FTruckPlace& place) const
{
	constexpr double Askew = 15.;
	const double bend = Yaw ? FMath::Abs(FRotator::NormalizeAxis(place.Yaw - *Yaw)) : 0.;
	return GetDistance(place) < Reach && FMath::Min(bend, 180. - bend) < Askew;
}

/** Returns true if the truck is near the station's dock, but not on the straight line through it. */
static bool IsAskewAtDock(const AQPBuildableDockingStation& station, const FTruckPlace& place)
{
	constexpr double NearAlong = 1000.;
	constexpr double NearAside = 700.;
	constexpr double Exact = 120.;
	constexpr double Askew = 15.;
	const UBoxComponent* const dock = station.FindDockArea();
	if (!dock)
	{
		return false;
	}
	const FVector size = dock->GetScaledBoxExtent();
	const FVector along = size.X > size.Y ? dock->GetForwardVector() : dock->GetRightVector();
	const FVector way = place.GetMiddle() - dock->GetComponentLocation();
	const double aside = FMath::Abs(way | FVector(-along.Y, along.X, 0));
	const double bend = FMath::Abs(FRotator::NormalizeAxis(place.Yaw - along.Rotation().Yaw));
	return FMath::Abs(way | along) < NearAlong && aside < NearAside && (aside > Exact || FMath::Min(bend, 180. - bend) > Askew);
}

/**
 * Searches only up to `horizon`, because the rest of the route can be searched later. Empty if the truck cannot get out.
 *
 * @param forAutopilot   if true, prefers a route that an automatic truck can follow: straight through docks, and with more room for bends.
 *                       The result is also empty if the search ends before it has reached the goal or the horizon
 */
static TArray<FTruckPlace> FindWay(const AQPWheeledVehicle& truck, const FTruckGoal& goal, const FRoom& room, double horizon,
	TOptional<bool> shutWay, bool forAutopilot = false)
{
	constexpr int32 MostNodes = 60000;
	constexpr double CellsPerStep = 2.5;
	const double cellSize = room.Stride / CellsPerStep;
	const double sharpestTurn = FMath::RadiansToDegrees(room.Stride / TurnRadius);
	const double cellYaw = sharpestTurn / 2;
	// A truck that follows its recorded route cannot maneuver as precisely, so a detour of 100 m is better than turning back and forth.
	const double costOfTurningBack = truck.IsRecording() ? 10000. : 1000.;
	// A recording ends when the truck passes the first point of its route. Makes a detour around that point, unless the goal is there.
	constexpr double NearFirst = 450.;
	constexpr double CostOfFirst = 8000.;
	const AQPDrivingTargetList* const route = truck.IsRecording() ? truck.FindTargetList() : nullptr;
	const AQPTargetPoint* const firstPoint = route ? route->GetFirstTarget() : nullptr;
	const FVector first = firstPoint ? firstPoint->GetActorLocation() : FVector::ZeroVector;
	const bool avoidsFirst = firstPoint && FVector::Dist2D(goal.Thing.GetClosestPointTo(first), first) > NearFirst;
	constexpr double NearDock = 1000.;
	constexpr double CostOfAskew = 1000.;
	constexpr double CostOfNarrow = 700.;
	TArray<const AQPBuildableDockingStation*> stations;
	for (const FVector& place : {truck.GetActorLocation(), goal.Thing.GetCenter()})
	{
		const AQPBuildableDockingStation* const station =
			forAutopilot ? FindNearestDock(truck.GetWorld(), place, NearDock) : nullptr;
		if (station)
		{
			stations.AddUnique(station);
		}
	}
	constexpr double CostBackwards = 1.5;
	constexpr double CostOfBend = 1.1;
	TArray<FNode> nodes;
	const FNode start{FTruckPlace(truck)};
	nodes.Add(start);
	TArray<FOpen> open = {{goal.GetDistance(start), 0}};
	TSet<FIntVector> known;
	int32 end = 0;
	bool isFound = false;
	const auto getCell = [&](const FTruckPlace& place)
	{
		return FIntVector(FMath::FloorToInt(place.Location.X / cellSize), FMath::FloorToInt(place.Location.Y / cellSize),
			FMath::RoundToInt(FRotator::ClampAxis(place.Yaw) / cellYaw) * 2 + place.IsBackwards);
	};
	for (FOpen next; !open.IsEmpty() && nodes.Num() < MostNodes;)
	{
		open.HeapPop(next);
		FNode node = nodes[next.Node];
		const FIntVector cell = getCell(node);
		if (known.Contains(cell) || (next.Node > 0 && !node.IsNarrow && !room.FindRoom(nodes[node.Before], node)))
		{
			continue;
		}
		if (forAutopilot && next.Node > 0 && !node.IsNarrow && !room.IsWide(node))
		{
			// Puts the location back into the queue with its extra cost, so that wider routes are tried first.
			node.IsNarrow = true;
			node.Length += CostOfNarrow;
			nodes[next.Node] = node;
			open.HeapPush({node.Length + goal.GetDistance(node), next.Node});
			continue;
		}
		known.Add(cell);
		nodes[next.Node] = node;
		isFound = goal.IsReached(node) || FVector::Dist2D(start.Location, node.Location) > horizon;
		end = isFound || goal.GetDistance(node) < goal.GetDistance(nodes[end]) ? next.Node : end;
		if (isFound)
		{
			break;
		}
		for (const bool isBackwards : {false, true})
		{
			if (next.Node == 0 && shutWay == isBackwards)
			{
				continue;
			}
			const double ahead = isBackwards ? -room.Stride : room.Stride;
			const FVector way = goal.Thing.GetClosestPointTo(node.Location) - node.Location;
			const double bend = FRotator::NormalizeAxis(way.Rotation().Yaw - node.Yaw);
			for (const double turn : {0., -sharpestTurn, sharpestTurn, FMath::Clamp(bend, -sharpestTurn, sharpestTurn)})
			{
				FNode place;
				place.Yaw = FRotator::NormalizeAxis(node.Yaw + turn);
				place.Location = node.Location + FRotator(0, node.Yaw + turn / 2, 0).Vector() * ahead;
				place.IsBackwards = isBackwards;
				place.Before = next.Node;
				place.Length = node.Length + room.Stride * (isBackwards ? CostBackwards : 1.) * (turn == 0. ? 1. : CostOfBend) +
							   (next.Node > 0 && isBackwards != node.IsBackwards ? costOfTurningBack : 0.) +
							   (avoidsFirst && FVector::Dist2D(place.GetMiddle(), first) < NearFirst ? CostOfFirst : 0.);
				for (const AQPBuildableDockingStation* const station : stations)
				{
					place.Length += IsAskewAtDock(*station, place) ? CostOfAskew : 0.;
				}
				if (!known.Contains(getCell(place)))
				{
					open.HeapPush({place.Length + goal.GetDistance(place), nodes.Add(place)});
				}
			}
		}
	}
	constexpr double WorthIt = 500.;
	if (!isFound && (forAutopilot || open.IsEmpty()))
	{
		return {};
	}
	end = isFound || goal.GetDistance(start) - goal.GetDistance(nodes[end]) > WorthIt ? end : 0;
	TArray<FTruckPlace> way;
	for (int32 node = end; node != INDEX_NONE; node = nodes[node].Before)
	{
		way.Insert(nodes[node], 0);
	}
	return way;
}

TArray<FTruckPlace> FindTruckWay(const AQPWheeledVehicle& truck, const FTruckGoal& goal, TOptional<bool> shutWay)
{
	constexpr double Horizon = 8000.;
	constexpr double AFewSteps = 600.;
	const FRoom room(truck, Step);
	TArray<FTruckPlace> way;
	if (truck.IsRecording())
	{
		// The autopilot will follow the recorded route later.
		way = FindWay(truck, goal, room, Horizon, shutWay, true);
	}
	if (way.IsEmpty())
	{
		way = FindWay(truck, goal, room, Horizon, shutWay);
	}
	return way.IsEmpty() ? FindWay(truck, goal, FRoom(truck, ShortStep), AFewSteps, shutWay) : way;
}

const AQPBuildableDockingStation* FindNearestDock(const UWorld* world, const FVector& place, double distance)
{
	// The dock lies beside the station, so the station may be farther away.
	constexpr double BesideDock = 1000.;
	TArray<AQPBuildable*> buildings;
	if (const AQPBuildableSubsystem* const all = AQPBuildableSubsystem::Get(world))
	{
		all->GetNearestBuildables(buildings, place, float(distance + BesideDock));
	}
	const AQPBuildableDockingStation* nearest = nullptr;
	for (const AQPBuildable* const building : buildings)
	{
		const AQPBuildableDockingStation* const station = Cast<AQPBuildableDockingStation>(building);
		const double gap = !station                       ? distance
						   : station->IsInDockArea(place) ? 0.
														  : FVector::Dist(station->GetWorldDockPosition(), place);
		if (gap < distance)
		{
			nearest = station;
			distance = gap;
		}
	}
	return nearest;
}

/** Returns an empty string for vehicles, because they drive on after loading. */
static FString TellObstacle(const AActor& thing, const TCHAR* place)
{
	if (thing.IsA<APawn>())
	{
		return FString();
	}
	// The number of a building without an actor is unknown here.
	const bool isTree = thing.IsA<AInstancedFoliageActor>();
	const FString name = isTree ? FString(TEXT("A tree")) : thing.IsTemplate() ? GetThingName(thing) : GetFullName(thing);
	const TCHAR* const cure = isTree                                      ? HowToFell
							  : thing.Implements<UQPDismantleInterface>() ? TEXT("Dismantle it")
																		  : TEXT("Remove it");
	return name.IsEmpty() ? name : FString::Printf(TEXT("%s is in its %s. %s"), *name, place, cure);
}

FString TellObstacleInBox(const UWorld& world, const FVector& middle, const FQuat& rotation, const FVector& halfSize,
	const TCHAR* place, const AActor* ignored)
{
	TArray<FOverlapResult> overlaps;
	world.OverlapMultiByChannel(overlaps, middle, rotation, ECC_Vehicle, FCollisionShape::MakeBox(halfSize),
		FCollisionQueryParams(TEXT("TruckObstacle"), false, ignored));
	for (const FOverlapResult& overlap : overlaps)
	{
		const AActor* const thing = overlap.bBlockingHit ? FindThing(overlap) : nullptr;
		const FString obstacle = thing ? TellObstacle(*thing, place) : FString();
		if (!obstacle.IsEmpty())
		{
			return obstacle;
		}
	}
	return FString();
}

FString TellWhatShutsDock(const AQPBuildableDockingStation& station, const AActor* preview)
{
	const UBoxComponent* const dock = station.FindDockArea();
	if (!dock)
	{
		return FString();
	}
	const AActor& placed = preview ? *preview : station;
	const UWorld& world = *placed.GetWorld();
	const FCollisionQueryParams params(TEXT("Dock"), false, &placed);
	const FTransform transform = dock->GetRelativeTransform() * placed.GetActorTransform();
	const FVector size = dock->GetScaledBoxExtent();
	const auto getExtent = [&size](double along, double aside, double height)
	{ return size.X > size.Y ? FVector(along, aside, height) : FVector(aside, along, height); };

	// Only checks the middle lane, because trucks can pass obstacles at the edge.
	constexpr double HalfLane = 145.;
	const FVector half = getExtent(size.GetMax(), HalfLane, (Highest - Lowest) / 2);
	const FVector ground = transform.GetLocation() - FVector(0, 0, size.Z);
	const FString obstacle = TellObstacleInBox(
		world, ground + FVector(0, 0, (Highest + Lowest) / 2), transform.GetRotation(), half, TEXT("dock"), &placed);
	if (!obstacle.IsEmpty())
	{
		return obstacle;
	}

	constexpr double HalfTruck = 400.;
	for (const double along : {-HalfTruck, HalfTruck})
	{
		for (const double aside : {-HalfLane, HalfLane})
		{
			const FVector corner = ground + transform.TransformVectorNoScale(getExtent(along, aside, 0));
			FHitResult hit;
			if (!world.LineTraceSingleByChannel(
					hit, corner + FVector(0, 0, HighestStep), corner - FVector(0, 0, HighestStep), ECC_Vehicle, params))
			{
				return TEXT("Its dock is in water or on a slope. Rebuild the station on level ground");
			}
		}
	}
	return FString();
}
