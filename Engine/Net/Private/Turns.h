#pragma once

#include "Containers/Array.h"
#include "Math/MathUtility.h"

/**
 * Calls `isDone` for a limited number of items, from the front of the list. Items that are not done move to the end, so that every item has
 * its turn.
 */
template <typename T, typename IsDone>
void TakeTurns(TArray<T>& waiting, int32 atMost, IsDone&& isDone)
{
	const int32 count = FMath::Min(waiting.Num(), atMost);
	TArray<T> again;
	for (int32 index = 0; index < count; ++index)
	{
		if (!isDone(waiting[index]))
		{
			again.Add(waiting[index]);
		}
	}
	waiting.RemoveAt(0, count, false);
	waiting.Append(again);
}
