#pragma once

#include "CoreMinimal.h"

/** Returns the next value of the counter that is not a key of the map yet. After the highest value, the counter begins again at 0. */
template <typename MapType>
int32 TakeFreeID(int32& counter, const MapType& taken)
{
	int32 id;
	do
	{
		id = counter;
		counter = counter == TNumericLimits<int32>::Max() ? 0 : counter + 1;
	} while (taken.Contains(id));
	return id;
}
