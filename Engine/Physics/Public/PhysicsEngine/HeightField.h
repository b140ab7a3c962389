#pragma once

#include "Containers/Array.h"
#include "Math/Box.h"

/**
 * Terrain as a grid of heights. There is one height for each integer X and Y, starting at 0. The transform of the body scales the grid and
 * moves it to its location.
 *
 * A height field is a surface without volume. It blocks objects from above and from below. No object can be inside it.
 */
class ENGINE_API FHeightField
{
public:
	/** `heights` contains one row after the other, each parallel to X. At least two columns and two rows. */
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
