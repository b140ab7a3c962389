#pragma once

#include "Containers/Array.h"
#include "UObject/NameTypes.h"

/** Categories of debug text that are enabled. */
class FDebugDisplayInfo
{
public:
	FDebugDisplayInfo(const TArray<FName>& display, const TArray<FName>& toggledCategories) : DebugDisplay(display) {}

	bool IsDisplayOn(FName category) const { return DebugDisplay.Contains(category); }

private:
	const TArray<FName>& DebugDisplay;
};
