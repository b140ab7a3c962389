#pragma once

#include "Containers/Array.h"
#include "Framework/QPSubsystem.h"
#include "Math/Vector2D.h"
#include "QPWorldGridSubsystem.generated.h"

class AQPBuildable;
class AQPWorldGridSubsystem;

/** A square of the world. */
struct VARNHOLT_API FQPWorldGridCell
{
	/** Above everything that stands there, but for whatever moves. */
	float GetElevation() const;

	/** Of its middle, at height 0. */
	FVector Location = FVector::ZeroVector;

private:
	friend AQPWorldGridSubsystem;
	const AQPWorldGridSubsystem* Grid = nullptr;
	/** `Unknown` until somebody has looked. */
	mutable float Elevation = 0.f;
};

/**
 * Divides the world into squares, and knows how high one has to fly over each.
 *
 * It looks at a few squares in each frame, until it knows them all, and again at those where something was built or taken down. Who asks
 * for one before that has to wait for it. Any thread may ask, as long as nobody builds meanwhile.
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
	/** Of the cell there; the lowest outside the world. */
	float GetCellElevationFromWorldLocation(const FVector& location) const;
	/** The same for the cell in that column and row. */
	float GetCellElevationFromGridCoordinates(int32 x, int32 y) const
	{
		return GetCellElevationFromWorldLocation(FVector(mMin + GetCellSize() * FVector2D(x + 0.5, y + 0.5), 0));
	}
	/** The nearest one, also from outside the world. */
	const FQPWorldGridCell* GetClosestCellToWorldLocation(const FVector& location) const;
	/** All around it: up to eight. */
	TArray<const FQPWorldGridCell*, TInlineAllocator<8>> GetCellNeighbours(const FQPWorldGridCell& cell) const;

	/** It has come, or is about to go. */
	void UpdateCellContainingBuildable(const AQPBuildable* buildable);

private:
	friend FQPWorldGridCell;
	void ForgetCell(const FVector& location);
	/** Null outside the world. */
	const FQPWorldGridCell* FindCell(const FVector& location) const;
	float FindElevation(const FQPWorldGridCell& cell) const;
	float MeasureElevation(const FQPWorldGridCell& cell) const;

	FVector2D mMin = FVector2D(0, 0);
	FVector2D mMax = FVector2D(1, 1);
	int32 mNumDivisions = 0;
	/** Row by row. */
	TArray<FQPWorldGridCell> mCells;
	/** Those that nobody has looked at yet, or not since something changed there. */
	TArray<int32> mCellsToMeasure;
};
