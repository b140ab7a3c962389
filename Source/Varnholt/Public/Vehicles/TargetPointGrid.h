#pragma once

#include "Containers/Array.h"
#include "Containers/Map.h"
#include "Math/Box.h"
#include "Math/IntPoint.h"

class AQPTargetPoint;

/** Spatial index of route points. Finds points by their location and by the part of the route that leads to them. Ignores heights. */
class VARNHOLT_API FTargetPointGrid
{
public:
	/** Adds or replaces the point. `way` is a box around the point and the path to it. */
	void Set(AQPTargetPoint* target, const FBox& way);
	void Remove(AQPTargetPoint* target);

	/** Calls the function for all points that are near `center`, or whose path is near. May call it several times for the same point. */
	template <typename Function>
	void ForEachNear(const FVector& center, double distance, Function&& function) const
	{
		const FVector reach(distance, distance, 0);
		ForEachCell(FBox(center - reach, center + reach),
			[&](const FIntPoint& cell)
			{
				if (const TArray<AQPTargetPoint*>* const targets = Cells.Find(cell))
				{
					for (AQPTargetPoint* const target : *targets)
					{
						function(target);
					}
				}
			});
	}

private:
	template <typename Function>
	static void ForEachCell(const FBox& box, Function&& function)
	{
		constexpr double CellSize = 3000;
		const auto find = [](double place) { return int32(FMath::Clamp(FMath::FloorToDouble(place / CellSize), -1e6, 1e6)); };
		for (int32 x = find(box.Min.X); x <= find(box.Max.X); ++x)
		{
			for (int32 y = find(box.Min.Y); y <= find(box.Max.Y); ++y)
			{
				function(FIntPoint(x, y));
			}
		}
	}

	TMap<FIntPoint, TArray<AQPTargetPoint*>> Cells;
	TMap<AQPTargetPoint*, FBox> Ways;
};
