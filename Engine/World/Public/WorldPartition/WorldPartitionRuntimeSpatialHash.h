#pragma once

#include "CoreMinimal.h"
#include "Templates/Function.h"
#include "UObject/Object.h"
#include "WorldPartitionRuntimeSpatialHash.generated.h"

class UWorldPartitionRuntimeCell;

/** Holds the cells of a partitioned world. Subclasses may add faster ways to find cells. */
UCLASS(Abstract)
class ENGINE_API UWorldPartitionRuntimeHash : public UObject
{
	GENERATED_BODY()

public:
	/** Visits the cells in a fixed order, until the function returns false. */
	void ForEachStreamingCells(TFunctionRef<bool(const UWorldPartitionRuntimeCell*)> visit) const;
	void AddCell(UWorldPartitionRuntimeCell* cell);

protected:
	/** Called when cells were added or removed. */
	virtual void OnCellsChanged() {}

	UPROPERTY()
	TArray<TObjectPtr<UWorldPartitionRuntimeCell>> Cells;
};

/** Stores the streaming cells of a partitioned world. The cells form square grids. */
UCLASS()
class ENGINE_API UWorldPartitionRuntimeSpatialHash : public UWorldPartitionRuntimeHash
{
	GENERATED_BODY()

public:
	/** Returns the loading range for each grid, in cm. LoadingRange of the cells in these grids is ignored. */
	static TMap<int32, float>& GetOverriddenLoadingRanges();
};
