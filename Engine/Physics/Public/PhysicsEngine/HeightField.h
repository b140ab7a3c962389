#pragma once

#include "Containers/Array.h"
#include "Math/Box.h"

/**
 * Terrain as a grid of heights, with one sample at each integer X and Y, starting at 0. The body's transform sets its size and location.
 *
 * A height field is a surface without volume. It blocks objects from above and from below, and nothing can be inside it.
 */
class ENGINE_API FHeightField
{
public:
	/** The heights are stored row by row along X. Both directions need at least two samples. */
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
