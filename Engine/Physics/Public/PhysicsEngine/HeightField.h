#pragma once

#include "Containers/Array.h"
#include "Math/Box.h"

/**
 * Ground as a grid of heights, one at every whole X and Y from 0 on; a body's transform gives it its size and place.
 *
 * It is a surface, not a solid: it stops what comes from above and from below, and nothing lies inside.
 */
class ENGINE_API FHeightField
{
public:
	/** The heights go along X first. There must be at least two each way. */
	FHeightField(int32 columns, int32 rows, TArray<float> heights);

	int32 GetColumns() const { return Columns; }
	int32 GetRows() const { return Rows; }
	float GetHeight(int32 x, int32 y) const { return Heights[y * Columns + x]; }
	const FBox& GetBounds() const { return Bounds; }

private:
	int32 Columns;
	int32 Rows;
	TArray<float> Heights;
	FBox Bounds;
};
