#pragma once

#include "Containers/Array.h"
#include "Framework/QPSubsystem.h"
#include "Math/Vector2D.h"
#include "QPWorldGridSubsystem.generated.h"

class AQPBuildable;

/** A square of the world. */
struct VARNHOLT_API FQPWorldGridCell
{
	/** So high one has to fly over it: above everything that stands there, but for whatever moves. */
	float GetElevation() const;

	/** Its middle, at height 0. */
	FVector Location = FVector::ZeroVector;
	float Elevation = 0.f;
};

/**
 * Divides the world into squares, and knows how high one has to fly over each.
 *
 * Nothing is measured until somebody wants to fly. From then on, squares where something was built or taken down are measured again on
 * the game thread, a few in each frame: so workers may ask at any time, and always get an answer at once.
 */
UCLASS()
class VARNHOLT_API AQPWorldGridSubsystem : public AQPSubsystem
{
	GENERATED_BODY()
public:
	AQPWorldGridSubsystem();
	static AQPWorldGridSubsystem* Get(const UObject* worldContext);
	void BeginPlay() override;
	void Tick(float deltaSeconds) override;
	/** From the next frame on, it knows how high to fly. */
	void StartMeasuring() { SetActorTickEnabled(true); }

	FVector2D GetCellSize() const;
	float GetCellElevationFromWorldLocation(const FVector& location) const;
	/** Null outside the world. */
	const FQPWorldGridCell* GetClosestCellToWorldLocation(const FVector& location) const;
	/** Those at its sides and corners. Appends. */
	void GetCellNeighbours(const FQPWorldGridCell& cell, TArray<const FQPWorldGridCell*>& out_neighbours) const;
	/** For whoever keeps something for each square. */
	int32 GetCellIndex(const FQPWorldGridCell& cell) const { return int32(&cell - mCells.GetData()); }
	int32 GetNumCells() const { return mCells.Num(); }

	/** It has come, or is about to go. */
	void UpdateCellContainingBuildable(const AQPBuildable* buildable);

private:
	/** -1 outside the world. */
	int32 FindCell(const FVector& location) const;
	void MeasureLater(const FVector& location);
	/** Until so many are left. */
	void MeasureCells(int32 numLeft);
	float MeasureElevation(const FQPWorldGridCell& cell) const;

	FVector2D mMin = FVector2D(0, 0);
	FVector2D mMax = FVector2D(1, 1);
	int32 mNumDivisions = 0;
	/** Row by row. */
	TArray<FQPWorldGridCell> mCells;
	/** Those that have changed, the last one first. */
	TArray<int32> mChangedCells;
};
