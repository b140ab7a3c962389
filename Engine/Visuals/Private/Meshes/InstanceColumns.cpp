#include "InstanceColumns.h"

#include "Math/Box.h"

FInstanceColumns::FInstanceColumns(const TArray<FTransform>& instances) : FirstCount(instances.Num())
{
	constexpr double PerColumn = 8.;
	FBox area;
	for (const FTransform& instance : instances)
	{
		if (!instance.GetLocation().ContainsNaN())
		{
			area += instance.GetLocation();
		}
	}
	if (area.IsValid)
	{
		const FVector extent = area.Max - area.Min;
		const double numColumns = FMath::Max(FirstCount / PerColumn, 1.);
		// Side length of the square columns. The second argument of Max3 limits their number if the area is long and narrow.
		Size = FMath::Max3(FMath::Sqrt(extent.X * extent.Y / numColumns), FMath::Max(extent.X, extent.Y) / numColumns, 1.);
		Min = area.Min;
		CountX = int32(extent.X / Size) + 1;
		CountY = int32(extent.Y / Size) + 1;
	}
	Columns.SetNum(CountX * CountY);
	for (int32 index = 0; index < instances.Num(); ++index)
	{
		Add(index, instances[index]);
	}
}

void FInstanceColumns::Add(int32 index, const FTransform& instance)
{
	LargestScale = FMath::Max(LargestScale, instance.GetScale3D().GetAbsMax());
	FindColumn(instance).Add(index);
}
