#include "Vehicles/TargetPointGrid.h"

void FTargetPointGrid::Set(AQPTargetPoint* target, const FBox& way)
{
	Remove(target);
	Ways.Add(target, way);
	ForEachCell(way, [&](const FIntPoint& cell) { Cells.FindOrAdd(cell).Add(target); });
}

void FTargetPointGrid::Remove(AQPTargetPoint* target)
{
	FBox way;
	if (!Ways.RemoveAndCopyValue(target, way))
	{
		return;
	}
	ForEachCell(way,
		[&](const FIntPoint& cell)
		{
			TArray<AQPTargetPoint*>& targets = Cells.FindChecked(cell);
			targets.RemoveSwap(target);
			if (targets.IsEmpty())
			{
				Cells.Remove(cell);
			}
		});
}
