#include "Map/QPWorldPartitionRuntimeSpatialHash.h"

#include "WorldPartition/WorldPartitionRuntimeCell.h"

const UWorldPartitionRuntimeCell* UQPWorldPartitionRuntimeSpatialHash::FindCellByName(FName cellName) const
{
	if (mIsNameToCellMapDirty)
	{
		mIsNameToCellMapDirty = false;
		mNameToCellMap.Reset();
		ForEachStreamingCells(
			[this](const UWorldPartitionRuntimeCell* cell)
			{
				mNameToCellMap.Add(cell->GetFName(), cell);
				return true;
			});
	}
	const TObjectPtr<const UWorldPartitionRuntimeCell>* const cell = mNameToCellMap.Find(cellName);
	return cell ? cell->Get() : nullptr;
}
