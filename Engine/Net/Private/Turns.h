#pragma once

#include "Containers/Array.h"
#include "Math/MathUtility.h"

/**
 * Calls `isDone` for a limited number of items, from the front of the list. Items for which it returns true are removed. The others move to
 * the end of the list, so that every item is checked regularly.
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
