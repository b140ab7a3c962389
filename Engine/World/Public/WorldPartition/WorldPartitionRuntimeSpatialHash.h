#pragma once

#include "CoreMinimal.h"
#include "Templates/Function.h"
#include "UObject/Object.h"
#include "WorldPartitionRuntimeSpatialHash.generated.h"

class UWorldPartitionRuntimeCell;

/** What a partitioned world's cells lie in. Subclasses keep look-ups of their own. */
UCLASS(Abstract)
class ENGINE_API UWorldPartitionRuntimeHash : public UObject
{
	GENERATED_BODY()

public:
	/** In a fixed order, until the function answers false. */
	void ForEachStreamingCells(TFunctionRef<bool(const UWorldPartitionRuntimeCell*)> visit) const;
	void AddCell(UWorldPartitionRuntimeCell* cell);

protected:
	/** Cells have come or gone. */
	virtual void OnCellsChanged() {}

	UPROPERTY()
	TArray<TObjectPtr<UWorldPartitionRuntimeCell>> Cells;
};

/** Cells in grids of equal squares. */
UCLASS()
class ENGINE_API UWorldPartitionRuntimeSpatialHash : public UWorldPartitionRuntimeHash
{
	GENERATED_BODY()

public:
	/** Loading ranges by grid, in place of those of the map's cells. */
	static TMap<int32, float>& GetOverriddenLoadingRanges();
};
