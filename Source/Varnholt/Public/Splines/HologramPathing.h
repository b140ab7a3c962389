#pragma once

#include "CoreMinimal.h"

class AQPHologram;
class UWorld;
struct FHologramPathingGrid;
struct FHologramPathingPoint;

/** Step of a path. Refers to a point of a grid. */
struct VARNHOLT_API FHologramAStarNode
{
	FHologramAStarNode() = default;
	FHologramAStarNode(FHologramPathingPoint* point) : PathPoint(point) {}
	/** Accepts only INDEX_NONE, which means that there is no point. */
	FHologramAStarNode(int32 noIndex) { check(noIndex == INDEX_NONE); }

	bool operator==(const FHologramAStarNode& other) const;
	friend VARNHOLT_API uint32 GetTypeHash(const FHologramAStarNode& node);

	FHologramPathingPoint* PathPoint = nullptr;
};

/** Cell of a grid */
struct FHologramPathingPoint
{
	FHologramPathingPoint() = default;
	FHologramPathingPoint(const FVector& location, const FVector& gridIndex, FHologramPathingGrid* grid)
		: WorldLocation(location), IntLocation(location), GridIndex(gridIndex), Grid(grid)
	{
	}

	FVector WorldLocation = FVector::ZeroVector;
	FIntVector IntLocation;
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
	/** The path has more nodes than allowed. */
	InfiniteLoop
};

/** Gives the path search access to the points of the grid */
struct VARNHOLT_API FHolgramAStarHelper
{
	using FNodeRef = FHologramAStarNode;

	bool IsValidRef(FNodeRef node) const { return node.PathPoint != nullptr; }
	int32 GetNeighbourCount(FNodeRef node) const { return node.PathPoint->Neighbours.Num(); }
	/** Returns an empty node if the index is invalid. */
	FNodeRef GetNeighbour(FNodeRef node, int32 index) const;
	/** Returns the direction from b to a. */
	FVector GetDirectionNormal(const FNodeRef& a, const FNodeRef& b) const;
};

/** Cost of a path. Turns are expensive, especially directly after another turn, so that the path has few corners. */
struct VARNHOLT_API FHologramAStarFilter
{
	float GetTraversalCost(const FHologramAStarNode& a, const FHologramAStarNode& b) const;
	float GetHeuristicCost(const FHologramAStarNode& node, const FHologramAStarNode& goal) const;
	float GetHeuristicScale() const { return 1.f; }
	bool IsTraversalAllowed(const FHologramAStarNode& from, const FHologramAStarNode& to) const;
	bool WantsPartialSolution() const { return bWantsPartialSolution; }
	float GetDirectionChangeCost(
		const FVector& PreviousDirection, const FVector& CurrentDirection, const FVector& NewDirection) const;

	/** True if a search that cannot reach the goal returns the path that comes closest to it. */
	bool bWantsPartialSolution = false;
};

/**
 * Finds a path with few corners between two locations, around obstacles.
 *
 * Call InitializeGridPoints and CalculateGridNodeCollision, and then GetHologramPath. The grid must not move in memory while a path is in
 * use.
 */
struct VARNHOLT_API FHologramPathingGrid
{
	static constexpr int32 PATH_GRID_CELL_SIZE = 100;
	static constexpr float HALF_PATH_GRID_CELL_SIZE = 50.f;
	static constexpr int32 MAX_LOCATION_VARIANCE = 2;

	FHologramPathingGrid() = default;
	/**
	 * Creates a grid around both locations, with space for detours. Both axes are horizontal. The path starts in the direction of -XAxis.
	 */
	FHologramPathingGrid(const FVector& XAxis, const FVector& YAxis, const FVector& StartLocation, const FVector& EndLocation,
		AQPHologram* Hologram);
	FHologramPathingGrid(const FHologramPathingGrid&) = delete;
	FHologramPathingGrid& operator=(const FHologramPathingGrid&) = delete;

	void InitializeGridPoints();
	/** Marks the points at which an object stands. The hologram itself is ignored. */
	void CalculateGridNodeCollision();
	/** Finds a path, which reaches the end from the side of EndDirection. The path is empty if both locations are in one cell. */
	EHologramGraphAStarResult GetHologramPath(const FVector& StartLocation, const FVector& EndLocation,
		const FVector& EndDirection, TArray<FHologramAStarNode>& out_path);

	/** Returns the first point and logs a warning if the location is outside the grid. */
	FHologramPathingPoint& GetPathPointForWorldLocation(const FVector& location);
	FVector GetWorldSpaceOfGridIndex(const FVector& index) const;
	bool IsValidGridIndex(const FVector& index) const;
	/** Always returns true. Logs a message if the ends are not aligned to the same grid. */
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
	/** Indexed by x, y and z */
	TArray<TArray<TArray<FHologramPathingPoint>>> GridPoints;
	FVector CenterOffset = FVector::ZeroVector;

private:
	FHologramPathingPoint& GetPoint(const FVector& index);
	void ForEachPoint(TFunctionRef<void(FHologramPathingPoint&)> visit);
	/** Blocks all cells around the center except the exit. */
	void CloseRingAround(const FHologramPathingPoint& center, const FHologramPathingPoint& exit);
};
