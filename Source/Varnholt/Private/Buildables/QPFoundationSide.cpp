#include "Buildables/QPFoundationSide.h"

bool FFoundationSideSelectionFlags::GetValueForSide(EFoundationSide side) const
{
	const bool sides[] = {Front != 0, Right != 0, Back != 0, Left != 0, Top != 0, Bottom != 0};
	return side < EFoundationSide::FoundationNumSides && sides[int32(side)];
}

FFoundationSideSelectionFlags FFoundationSideSelectionFlags::RotateEdges(int32 steps) const
{
	const auto getEdge = [this, steps](int32 edge) { return GetValueForSide(EFoundationSide((edge + steps) & 3)); };
	FFoundationSideSelectionFlags rotated;
	rotated.Front = getEdge(0);
	rotated.Right = getEdge(1);
	rotated.Back = getEdge(2);
	rotated.Left = getEdge(3);
	return rotated;
}
