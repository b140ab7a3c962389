#pragma once

#include "CoreMinimal.h"

class AQPHologram;
class UWorld;
struct FHologramPathingGrid;
struct FHologramPathingPoint;

/** A step of a path: refers to a point of a grid. */
struct VARNHOLT_API FHologramAStarNode
{
	FHologramAStarNode() = default;
	FHologramAStarNode(FHologramPathingPoint* point) : PathPoint(point) {}
	/** Only INDEX_NONE, which means no point. */
	FHologramAStarNode(int32 noIndex) { check(noIndex == INDEX_NONE); }

	bool operator==(const FHologramAStarNode& other) const;
	friend VARNHOLT_API uint32 GetTypeHash(const FHologramAStarNode& node);

	FHologramPathingPoint* PathPoint = nullptr;
};

/** One cell of a grid. */
struct FHologramPathingPoint
{
	FHologramPathingPoint() = default;
	FHologramPathingPoint(const FVector& location, const FVector& gridIndex, FHologramPathingGrid* grid)
		: WorldLocation(location), IntLocation(location), GridIndex(gridIndex), Grid(grid)
	{
	}

	FVector WorldLocation = FVector::ZeroVector;
	FIntVector IntLocation;
	/** Something stands there. */
	bool bBlocked = false;
	FVector GridIndex = FVector::ZeroVector;
	FHologramPathingGrid* Grid = nullptr;
	TArray<FHologramAStarNode> Neighbours;
};

enum class EHologramGraphAStarResult : uint8
{
	SearchFail,
	SearchSuccess,
	GoalUnreachable,
	/** Its path is longer than any sound one. */
	InfiniteLoop
};

/** The graph as a search sees it. */
struct VARNHOLT_API FHolgramAStarHelper
{
	using FNodeRef = FHologramAStarNode;

	bool IsValidRef(FNodeRef node) const { return node.PathPoint != nullptr; }
	int32 GetNeighbourCount(FNodeRef node) const { return node.PathPoint->Neighbours.Num(); }
	/** No node for an index outside. */
	FNodeRef GetNeighbour(FNodeRef node, int32 index) const;
	/** From b to a. */
	FVector GetDirectionNormal(const FNodeRef& a, const FNodeRef& b) const;
};

/** What a path costs. Turns are dear, the more so far from the start and right after another. */
struct VARNHOLT_API FHologramAStarFilter
{
	float GetTraversalCost(const FHologramAStarNode& a, const FHologramAStarNode& b) const;
	float GetHeuristicCost(const FHologramAStarNode& node, const FHologramAStarNode& goal) const;
	float GetHeuristicScale() const { return 1.f; }
	bool IsTraversalAllowed(const FHologramAStarNode& from, const FHologramAStarNode& to) const;
	bool WantsPartialSolution() const { return bWantsPartialSolution; }
	float GetDirectionChangeCost(
		const FVector& PreviousDirection, const FVector& CurrentDirection, const FVector& NewDirection) const;

	/** As near to the goal as it gets. */
	bool bWantsPartialSolution = false;
};

/**
 * Finds a way with few corners between two places, around what stands there.
 *
 * Make one, call InitializeGridPoints and CalculateGridNodeCollision, then GetHologramPath. Points refer to each other and to the grid,
 * so it stays where it is while a path is in use.
 */
struct VARNHOLT_API FHologramPathingGrid
{
	static constexpr int32 PATH_GRID_CELL_SIZE = 100;
	static constexpr float HALF_PATH_GRID_CELL_SIZE = 50.f;
	static constexpr int32 MAX_LOCATION_VARIANCE = 2;

	FHologramPathingGrid() = default;
	/** Around both places, with room to go around things. The axes are level; a path leaves the start against the first one. */
	FHologramPathingGrid(const FVector& XAxis, const FVector& YAxis, const FVector& StartLocation, const FVector& EndLocation,
		AQPHologram* Hologram);
	FHologramPathingGrid(const FHologramPathingGrid&) = delete;
	FHologramPathingGrid& operator=(const FHologramPathingGrid&) = delete;

	void InitializeGridPoints();
	/** Marks the points where something other than the preview stands. */
	void CalculateGridNodeCollision();
	/** From start to end, both included; nothing when they are one. Leaves marks around both ends in the grid. */
	EHologramGraphAStarResult GetHologramPath(const FVector& StartLocation, const FVector& EndLocation,
		const FVector& EndDirection, TArray<FHologramAStarNode>& out_path);

	/** The first point, with a warning, for places outside. */
	FHologramPathingPoint& GetPathPointForWorldLocation(const FVector& location);
	FVector GetWorldSpaceOfGridIndex(const FVector& index) const;
	bool IsValidGridIndex(const FVector& index) const;
	/** Logs what will make the way crooked. Always true. */
	static bool CanConstructGridFrom(
		const FVector& StartLocation, const FVector& EndLocation, const FVector& StartDirection, const FVector& EndDirection);

	FTransform GridTransform;
	AQPHologram* HologramRef = nullptr;
	UWorld* WorldRef = nullptr;
	FVector GridCenter = FVector::ZeroVector;
	FVector CenterIndex = FVector::ZeroVector;
	FVector GridDimensions = FVector::ZeroVector;
	int32 CellSize = PATH_GRID_CELL_SIZE;
	bool bAllowPlanarDiagonals = false;
	FVector StartDirection = FVector::ZeroVector;
	FVector StartIndex = FVector::ZeroVector;
	FVector EndIndex = FVector::ZeroVector;
	/** By x, y and z. */
	TArray<TArray<TArray<FHologramPathingPoint>>> GridPoints;
	FVector CenterOffset = FVector::ZeroVector;

private:
	FHologramPathingPoint& GetPoint(const FVector& index);
	void ForEachPoint(TFunctionRef<void(FHologramPathingPoint&)> visit);
	/** Leaves one way out. */
	void CloseRingAround(const FHologramPathingPoint& center, const FHologramPathingPoint& exit);
};
