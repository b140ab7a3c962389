#pragma once

#include "Containers/Array.h"
#include "Math/MathUtility.h"

/**
 * Asks a limited number of those who wait, from the front of the line. Whoever is not done goes to its end, so that everybody's turn
 * comes however many there are.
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
