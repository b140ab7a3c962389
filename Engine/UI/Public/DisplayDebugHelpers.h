#pragma once

#include "Containers/Array.h"
#include "UObject/NameTypes.h"

/** Enabled categories of debug text. */
class FDebugDisplayInfo
{
public:
	FDebugDisplayInfo(const TArray<FName>& display, const TArray<FName>& toggledCategories)
		: DebugDisplay(display), ToggledCategories(toggledCategories)
	{
	}

	bool IsDisplayOn(FName category) const { return DebugDisplay.Contains(category); }

private:
	const TArray<FName>& DebugDisplay;
	const TArray<FName>& ToggledCategories;
};
