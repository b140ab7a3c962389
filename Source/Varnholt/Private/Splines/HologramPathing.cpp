#include "Splines/HologramPathing.h"

#include "CollisionQueryParams.h"
#include "Engine/World.h"
#include "Holograms/QPHologram.h"
#include "VarnholtLog.h"

bool FHologramAStarNode::operator==(const FHologramAStarNode& other) const
{
	return PathPoint && other.PathPoint ? PathPoint->WorldLocation == other.PathPoint->WorldLocation
										: PathPoint == other.PathPoint;
}

uint32 GetTypeHash(const FHologramAStarNode& node)
{
	return node.PathPoint ? GetTypeHash(node.PathPoint->WorldLocation) : 0;
}

FHologramAStarNode FHolgramAStarHelper::GetNeighbour(FNodeRef node, int32 index) const
{
	return node.PathPoint->Neighbours.IsValidIndex(index) ? node.PathPoint->Neighbours[index] : FHologramAStarNode();
}

FVector FHolgramAStarHelper::GetDirectionNormal(const FNodeRef& a, const FNodeRef& b) const
{
	return (a.PathPoint->WorldLocation - b.PathPoint->WorldLocation).GetSafeNormal();
}

static double GetManhattanDistance(const FHologramAStarNode& a, const FHologramAStarNode& b)
{
	const FVector way = (a.PathPoint->WorldLocation - b.PathPoint->WorldLocation).GetAbs();
	return way.X + way.Y + way.Z;
}

float FHologramAStarFilter::GetTraversalCost(const FHologramAStarNode& a, const FHologramAStarNode& b) const
{
	return float(GetManhattanDistance(a, b));
}

float FHologramAStarFilter::GetHeuristicCost(const FHologramAStarNode& node, const FHologramAStarNode& goal) const
{
	constexpr double ShareOfDistance = 0.0625;
	return float(ShareOfDistance * GetManhattanDistance(node, goal));
}

bool FHologramAStarFilter::IsTraversalAllowed(const FHologramAStarNode& from, const FHologramAStarNode& to) const
{
	return from.PathPoint && to.PathPoint && !to.PathPoint->bBlocked;
}

float FHologramAStarFilter::GetDirectionChangeCost(
	const FVector& PreviousDirection, const FVector& CurrentDirection, const FVector& NewDirection) const
{
	constexpr double HasDirection = 0.05;
	constexpr float StraightOn = 0.7f;
	if (CurrentDirection.SizeSquared() <= HasDirection || FMath::Abs(float(CurrentDirection | NewDirection)) >= StraightOn)
	{
		return 0.f;
	}
	const bool isRightAfterTurn =
		PreviousDirection.SizeSquared() > HasDirection && FMath::Abs(float(PreviousDirection | CurrentDirection)) < StraightOn;
	return isRightAfterTurn ? 12.5f : 10.f;
}

namespace
{
	/** A* search for the cheapest path. Each object is used for one search. */
	class FPathSearch
	{
	public:
		explicit FPathSearch(const FHologramAStarFilter& filter) : Filter(filter)
		{
			constexpr int32 UsualNodes = 64;
			Visits.Reserve(UsualNodes);
			Open.Reserve(UsualNodes);
		}

		EHologramGraphAStarResult Find(
			const FHologramAStarNode& start, const FHologramAStarNode& goal, TArray<FHologramAStarNode>& out_path)
		{
			constexpr int32 LongestPath = 10000;
			if (!Graph.IsValidRef(start) || !Graph.IsValidRef(goal))
			{
				return EHologramGraphAStarResult::SearchFail;
			}
			if (start == goal)
			{
				return EHologramGraphAStarResult::SearchSuccess;
			}
			FVisit& first = Visits[FindOrAdd(start)];
			first.TraversalCost = 0.f;
			first.TotalCost = BestCost = Filter.GetHeuristicCost(start, goal) * Filter.GetHeuristicScale();
			first.IsOpen = true;
			Open.Add(0);
			while (Open.Num() > 0 && !Expand(goal))
			{
			}

			EHologramGraphAStarResult result = EHologramGraphAStarResult::SearchSuccess;
			if (BestCost != 0)
			{
				result = EHologramGraphAStarResult::GoalUnreachable;
				if (!Filter.WantsPartialSolution())
				{
					return result;
				}
			}
			int32 length = 0;
			for (int32 visit = Best; visit > 0; visit = Visits[visit].Parent)
			{
				if (++length >= LongestPath)
				{
					result = EHologramGraphAStarResult::InfiniteLoop;
					break;
				}
			}
			out_path.SetNum(length);
			for (int32 visit = Best; length > 0; visit = Visits[visit].Parent)
			{
				out_path[--length] = Visits[visit].Node;
			}
			return result;
		}

	private:
		/** A visited node. The first one is the start. */
		struct FVisit
		{
			FHologramAStarNode Node;
			/** Cost of the best known path from the start */
			float TraversalCost = FLT_MAX;
			float TotalCost = FLT_MAX;
			int32 Parent = INDEX_NONE;
			bool IsOpen = false;
		};

		int32 FindOrAdd(const FHologramAStarNode& node)
		{
			int32& visit = VisitOf.FindOrAdd(node, INDEX_NONE);
			if (visit == INDEX_NONE)
			{
				visit = Visits.Num();
				Visits.AddDefaulted_GetRef().Node = node;
			}
			return visit;
		}

		float GetTurnCost(const FVisit& current, const FHologramAStarNode& next) const
		{
			if (current.Parent == INDEX_NONE)
			{
				return 0.f;
			}
			const FVisit& parent = Visits[current.Parent];
			const FVector before = parent.Parent == INDEX_NONE
									   ? FVector::ZeroVector
									   : Graph.GetDirectionNormal(parent.Node, Visits[parent.Parent].Node);
			return Filter.GetDirectionChangeCost(before, Graph.GetDirectionNormal(parent.Node, current.Node),
					   Graph.GetDirectionNormal(current.Node, next)) *
				   current.TraversalCost;
		}

		/** Visits the neighbors of the cheapest open node. Returns true if that node is the goal. */
		bool Expand(const FHologramAStarNode& goal)
		{
			const auto isCheaper = [this](int32 a, int32 b) { return Visits[a].TotalCost < Visits[b].TotalCost; };
			int32 index = INDEX_NONE;
			Open.HeapPop(index, isCheaper, false);
			Visits[index].IsOpen = false;
			const FVisit current = Visits[index];
			if (current.Node == goal)
			{
				Best = index;
				BestCost = 0;
				return true;
			}
			for (int32 neighbour = 0; neighbour < Graph.GetNeighbourCount(current.Node); ++neighbour)
			{
				const FHologramAStarNode next = Graph.GetNeighbour(current.Node, neighbour);
				const bool isParent = current.Parent != INDEX_NONE && next == Visits[current.Parent].Node;
				if (!Graph.IsValidRef(next) || isParent || next == current.Node || !Filter.IsTraversalAllowed(current.Node, next))
				{
					continue;
				}
				const int32 nextIndex = FindOrAdd(next);
				const float traversal = current.TraversalCost + Filter.GetTraversalCost(current.Node, next);
				const float heuristic = next == goal ? 0 : Filter.GetHeuristicCost(next, goal) * Filter.GetHeuristicScale();
				const float total = traversal + heuristic + GetTurnCost(current, next);
				FVisit& visit = Visits[nextIndex];
				if (total >= visit.TotalCost)
				{
					continue;
				}
				visit.TraversalCost = traversal;
				visit.TotalCost = total;
				visit.Parent = index;
				if (!visit.IsOpen)
				{
					visit.IsOpen = true;
					Open.HeapPush(nextIndex, isCheaper);
				}
				if (heuristic < BestCost)
				{
					Best = nextIndex;
					BestCost = heuristic;
				}
			}
			return false;
		}

		const FHologramAStarFilter& Filter;
		FHolgramAStarHelper Graph;
		TArray<FVisit> Visits;
		TMap<FHologramAStarNode, int32> VisitOf;
		/** Heap of open visits, the cheapest first. Only approximate, because later changes of a cost do not update it. */
		TArray<int32> Open;
		int32 Best = 0;
		float BestCost = 0.f;
	};
}

static FTransform MakeGridFrame(
	const FVector& xAxis, const FVector& yAxis, const FVector& start, const FVector& end, const FVector& origin)
{
	return FTransform(FMatrix(xAxis, yAxis, start.Z < end.Z ? FVector::UpVector : FVector::DownVector, origin));
}

FHologramPathingGrid::FHologramPathingGrid(
	const FVector& XAxis, const FVector& YAxis, const FVector& StartLocation, const FVector& EndLocation, AQPHologram* Hologram)
	: HologramRef(Hologram), WorldRef(Hologram->GetWorld()), StartDirection(XAxis)
{
	constexpr int32 FewestPoints = 13;
	const FTransform frame = MakeGridFrame(XAxis, YAxis, StartLocation, EndLocation, StartLocation);
	const FVector way = frame.InverseTransformPosition(EndLocation);
	FIntVector half;
	for (int32 axis = 0; axis < 3; ++axis)
	{
		half[axis] = FMath::TruncToInt((way[axis] / 2 + HALF_PATH_GRID_CELL_SIZE) / CellSize);
		GridDimensions[axis] = FMath::Max(4 * FMath::Abs(half[axis]) + 1, FewestPoints);
	}
	GridCenter = frame.TransformPosition(FVector(half) * CellSize);
	GridTransform = MakeGridFrame(XAxis, YAxis, StartLocation, EndLocation, GridCenter);
	CenterIndex = (GridDimensions - FVector::OneVector) / 2;
	CenterOffset = GridTransform.TransformVector(CenterIndex * CellSize);
}

FHologramPathingPoint& FHologramPathingGrid::GetPoint(const FVector& index)
{
	const FIntVector whole(index);
	return GridPoints[whole.X][whole.Y][whole.Z];
}

void FHologramPathingGrid::ForEachPoint(TFunctionRef<void(FHologramPathingPoint&)> visit)
{
	for (TArray<TArray<FHologramPathingPoint>>& plane : GridPoints)
	{
		for (TArray<FHologramPathingPoint>& column : plane)
		{
			for (FHologramPathingPoint& point : column)
			{
				visit(point);
			}
		}
	}
}

void FHologramPathingGrid::InitializeGridPoints()
{
	const FIntVector counts(GridDimensions);
	GridPoints.Empty(counts.X);
	for (int32 x = 0; x < counts.X; ++x)
	{
		TArray<TArray<FHologramPathingPoint>>& plane = GridPoints.AddDefaulted_GetRef();
		plane.Reserve(counts.Y);
		for (int32 y = 0; y < counts.Y; ++y)
		{
			TArray<FHologramPathingPoint>& column = plane.AddDefaulted_GetRef();
			column.Reserve(counts.Z);
			for (int32 z = 0; z < counts.Z; ++z)
			{
				const FVector index(x, y, z);
				column.Emplace(GetWorldSpaceOfGridIndex(index), index, this);
			}
		}
	}
	ForEachPoint(
		[this](FHologramPathingPoint& point)
		{
			for (int32 x = -1; x <= 1; ++x)
			{
				for (int32 y = -1; y <= 1; ++y)
				{
					for (int32 z = -1; z <= 1; ++z)
					{
						const int32 numSteps = FMath::Abs(x) + FMath::Abs(y) + FMath::Abs(z);
						const bool isDiagonal = bAllowPlanarDiagonals && numSteps == 2 && z == 0;
						const FVector index = point.GridIndex + FVector(x, y, z);
						if ((numSteps == 1 || isDiagonal) && IsValidGridIndex(index))
						{
							point.Neighbours.Add(&GetPoint(index));
						}
					}
				}
			}
		});
}

void FHologramPathingGrid::CalculateGridNodeCollision()
{
	check(WorldRef);
	const FCollisionShape cell = FCollisionShape::MakeBox(FVector(CellSize / 2));
	FCollisionQueryParams params = FCollisionQueryParams::DefaultQueryParam;
	params.AddIgnoredActor(HologramRef);
	ForEachPoint(
		[&](FHologramPathingPoint& point)
		{
			if (WorldRef->OverlapBlockingTestByChannel(point.WorldLocation, FQuat::Identity, ECC_WorldStatic, cell, params))
			{
				point.bBlocked = true;
			}
		});
}

void FHologramPathingGrid::CloseRingAround(const FHologramPathingPoint& center, const FHologramPathingPoint& exit)
{
	for (int32 x = -1; x <= 1; ++x)
	{
		for (int32 y = -1; y <= 1; ++y)
		{
			for (int32 z = -1; z <= 1; ++z)
			{
				const FVector index = center.GridIndex + FVector(x, y, z);
				if (IsValidGridIndex(index) && index != center.GridIndex && index != exit.GridIndex)
				{
					GetPoint(index).bBlocked = true;
				}
			}
		}
	}
}

EHologramGraphAStarResult FHologramPathingGrid::GetHologramPath(
	const FVector& StartLocation, const FVector& EndLocation, const FVector& EndDirection, TArray<FHologramAStarNode>& out_path)
{
	FHologramPathingPoint& start = GetPathPointForWorldLocation(StartLocation);
	FHologramPathingPoint& end = GetPathPointForWorldLocation(EndLocation);
	StartIndex = start.GridIndex;
	EndIndex = end.GridIndex;
	const FHologramPathingPoint& startExit = GetPathPointForWorldLocation(FVector(start.IntLocation) - StartDirection * CellSize);
	const FHologramPathingPoint& endExit = GetPathPointForWorldLocation(FVector(end.IntLocation) + EndDirection * CellSize);
	CloseRingAround(start, startExit);
	CloseRingAround(end, endExit);
	start.bBlocked = end.bBlocked = false;

	const FHologramAStarFilter filter;
	const EHologramGraphAStarResult result = FPathSearch(filter).Find(&start, &end, out_path);
	if (!out_path.IsEmpty())
	{
		out_path.Insert(&start, 0);
	}
	return result;
}

FHologramPathingPoint& FHologramPathingGrid::GetPathPointForWorldLocation(const FVector& location)
{
	const FVector local = GridTransform.InverseTransformPosition(location) / CellSize;
	const FVector index =
		FVector(FMath::RoundToDouble(local.X), FMath::RoundToDouble(local.Y), FMath::RoundToDouble(local.Z)) + CenterIndex;
	if (IsValidGridIndex(index))
	{
		return GetPoint(index);
	}
	UE_LOG(LogGame, Warning, TEXT("Invalid Grid Index for GetPathPointForWorldLocation: %s, with dimensions: %s"),
		*index.ToCompactString(), *GridDimensions.ToCompactString());
	return GridPoints[0][0][0];
}

FVector FHologramPathingGrid::GetWorldSpaceOfGridIndex(const FVector& index) const
{
	return GridCenter + GridTransform.TransformVector((index - CenterIndex) * CellSize);
}

bool FHologramPathingGrid::IsValidGridIndex(const FVector& index) const
{
	const FIntVector whole(index);
	return GridPoints.IsValidIndex(whole.X) && GridPoints[whole.X].IsValidIndex(whole.Y) &&
		   GridPoints[whole.X][whole.Y].IsValidIndex(whole.Z);
}

bool FHologramPathingGrid::CanConstructGridFrom(
	const FVector& StartLocation, const FVector& EndLocation, const FVector& StartDirection, const FVector& EndDirection)
{
	const float dot = float(StartDirection.X * EndDirection.X + StartDirection.Y * EndDirection.Y);
	if (dot != 0 && FMath::Abs(dot) != 1)
	{
		UE_LOG(LogGame, Log, TEXT("Cannot Pathfind: Dot discrepency. %.2f"), dot);
	}
	const auto getHeightInCell = [](const FVector& location)
	{ return float(location.Z - FMath::FloorToDouble(location.Z / PATH_GRID_CELL_SIZE) * PATH_GRID_CELL_SIZE); };
	const float startHeight = getHeightInCell(StartLocation);
	const float endHeight = getHeightInCell(EndLocation);
	if (FMath::Abs(startHeight - endHeight) > MAX_LOCATION_VARIANCE)
	{
		UE_LOG(LogGame, Log, TEXT("Cannot Pathfind: zOffsetDiscrepency. %.2f | %.2f "), startHeight, endHeight);
	}
	const int32 offsetX = FMath::FloorToInt(StartLocation.X - EndLocation.X) % PATH_GRID_CELL_SIZE;
	const int32 offsetY = FMath::FloorToInt(StartLocation.Y - EndLocation.Y) % PATH_GRID_CELL_SIZE;
	if (offsetX > MAX_LOCATION_VARIANCE || offsetY > MAX_LOCATION_VARIANCE)
	{
		UE_LOG(LogGame, Log, TEXT("Cannot Pathfind: xyOffsetDiscrepency. %d | %d "), offsetX, offsetY);
	}
	return true;
}
