#pragma once

#include "Containers/Array.h"
#include "Math/Transform.h"

/**
 * Grid for finding instances by their location. The grid is two-dimensional and ignores the height. This works well for plants and
 * buildings, because few of them are above each other.
 *
 * The grid covers the area of the instances that exist when it is created. Instances that are added outside this area are stored in the
 * outermost columns.
 */
class FInstanceColumns
{
public:
	explicit FInstanceColumns(const TArray<FTransform>& instances);

	void Add(int32 index, const FTransform& instance);
	void Remove(int32 index, const FTransform& instance) { FindColumn(instance).RemoveSingleSwap(index, false); }
	void Renumber(int32 from, int32 to, const FTransform& instance)
	{
		TArray<int32>& column = FindColumn(instance);
		column[column.Find(from)] = to;
	}
	/** Returns true if the grid is too coarse for this number of instances. The owner should then create a new grid. */
	bool IsOutgrownBy(int32 count) const { return count > FMath::Max(4 * FirstCount, 64); }
	/** Largest scale of all instances that were ever in the grid. */
	double GetLargestScale() const { return LargestScale; }

	/** Calls the function for each instance within `reach`, in any order. May include instances that are farther away. */
	template <typename Function>
	void ForEachNear(const FVector& center, double reach, Function&& function) const
	{
		const int32 lastX = GetX(center.X + reach);
		const int32 lastY = GetY(center.Y + reach);
		for (int32 y = GetY(center.Y - reach); y <= lastY; ++y)
		{
			for (int32 x = GetX(center.X - reach); x <= lastX; ++x)
			{
				for (const int32 index : Columns[y * CountX + x])
				{
					function(index);
				}
			}
		}
	}

private:
	static int32 Cut(double place, int32 count)
	{
		// A location that is not a number (NaN) belongs to the first column.
		return place > 0. ? int32(FMath::Min(place, double(count - 1))) : 0;
	}
	int32 GetX(double x) const { return Cut((x - Min.X) / Size, CountX); }
	int32 GetY(double y) const { return Cut((y - Min.Y) / Size, CountY); }
	TArray<int32>& FindColumn(const FTransform& instance)
	{
		return Columns[GetY(instance.GetLocation().Y) * CountX + GetX(instance.GetLocation().X)];
	}

	FVector Min = FVector::ZeroVector;
	double Size = 1.;
	int32 CountX = 1;
	int32 CountY = 1;
	int32 FirstCount;
	double LargestScale = 0.;
	TArray<TArray<int32>> Columns;
};
