#pragma once

#include "WorldPartition/WorldPartitionRuntimeSpatialHash.h"
#include "QPWorldPartitionRuntimeSpatialHash.generated.h"

/** Cells that are also found by their names: saves know them by nothing else. */
UCLASS()
class VARNHOLT_API UQPWorldPartitionRuntimeSpatialHash : public UWorldPartitionRuntimeSpatialHash
{
	GENERATED_BODY()
public:
	/** Null when there is none. */
	const UWorldPartitionRuntimeCell* FindCellByName(FName cellName) const;

protected:
	void OnCellsChanged() override { mIsNameToCellMapDirty = true; }

private:
	UPROPERTY(Transient)
	mutable TMap<FName, TObjectPtr<const UWorldPartitionRuntimeCell>> mNameToCellMap;
	mutable bool mIsNameToCellMapDirty = true;
};
