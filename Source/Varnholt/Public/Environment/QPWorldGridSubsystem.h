#pragma once

#include "Common/QPSubsystem.h"
#include "Containers/Array.h"
#include "Math/Vector2D.h"
#include "QPWorldGridSubsystem.generated.h"

class AQPBuildable;
class AQPWorldGridSubsystem;

/** A square cell of the world. */
struct VARNHOLT_API FQPWorldGridCell
{
	/** Returns the minimum height that is above everything in the cell. Moving objects are ignored. */
	float GetElevation() const;

	/** Center of the cell, at height 0. */
	FVector Location = FVector::ZeroVector;

private:
	friend AQPWorldGridSubsystem;
	const AQPWorldGridSubsystem* Grid = nullptr;
	/** Cached result of GetElevation. AQPWorldGridSubsystem sets -1 if the elevation has to be measured. */
	mutable float Elevation = 0.f;
};

/**
 * Divides the world into square cells, and determines the minimum flight height over each cell.
 *
 * The server measures a few cells in each frame. If a height is needed earlier, the cell is measured immediately. Cells in which something
 * was built or removed are measured again.
 *
 * Factory worker threads can also read the heights, because no buildings are added or removed during the factory tick.
 */
UCLASS()
class VARNHOLT_API AQPWorldGridSubsystem : public AQPSubsystem
{
	GENERATED_BODY()
public:
	AQPWorldGridSubsystem();
	void BeginPlay() override;
	void Tick(float deltaSeconds) override;
	static AQPWorldGridSubsystem* Get(const UObject* worldContext);

	FVector2D GetCellSize() const;
	/** For locations outside the world, returns the lowest possible elevation. */
	float GetCellElevationFromWorldLocation(const FVector& location) const;
	float GetCellElevationFromGridCoordinates(int32 x, int32 y) const
	{
		return GetCellElevationFromWorldLocation(FVector(mMin + GetCellSize() * FVector2D(x + 0.5, y + 0.5), 0));
	}
	/** Returns the nearest cell, also for locations outside the world. */
	const FQPWorldGridCell* GetClosestCellToWorldLocation(const FVector& location) const;
	/** Returns the cells around this one. There are up to eight. */
	TArray<const FQPWorldGridCell*, TInlineAllocator<8>> GetCellNeighbours(const FQPWorldGridCell& cell) const;

	/** Called when a building was added or is about to be removed. */
	void UpdateCellContainingBuildable(const AQPBuildable* buildable);

private:
	friend FQPWorldGridCell;
	void ForgetCell(const FVector& location);
	/** Returns null outside the world. */
	const FQPWorldGridCell* FindCell(const FVector& location) const;
	float FindElevation(const FQPWorldGridCell& cell) const;
	float MeasureElevation(const FQPWorldGridCell& cell) const;

	FVector2D mMin = FVector2D(0, 0);
	FVector2D mMax = FVector2D(1, 1);
	int32 mNumDivisions = 0;
	/** All cells of the world, stored row by row. */
	TArray<FQPWorldGridCell> mCells;
	TArray<int32> mCellsToMeasure;
};
