#pragma once

#include "CoreMinimal.h"

/** The counter's next number that is no key of the map yet. After the highest one it begins again at 0. */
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
