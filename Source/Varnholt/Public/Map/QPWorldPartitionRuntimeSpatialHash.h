#pragma once

#include "WorldPartition/WorldPartitionRuntimeSpatialHash.h"
#include "QPWorldPartitionRuntimeSpatialHash.generated.h"

/** A spatial hash that also finds cells by name, because saves identify cells only by their names. */
UCLASS()
class VARNHOLT_API UQPWorldPartitionRuntimeSpatialHash : public UWorldPartitionRuntimeSpatialHash
{
	GENERATED_BODY()
public:
	/** Null if there is no such cell. */
	const UWorldPartitionRuntimeCell* FindCellByName(FName cellName) const;

protected:
	void OnCellsChanged() override { mIsNameToCellMapDirty = true; }

private:
	UPROPERTY(Transient)
	mutable TMap<FName, TObjectPtr<const UWorldPartitionRuntimeCell>> mNameToCellMap;
	mutable bool mIsNameToCellMapDirty = true;
};
