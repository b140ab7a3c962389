#pragma once

#include "Containers/Array.h"

/** One step of a call stack. */
struct FProgramCounterSymbolInfo
{
	ANSICHAR Filename[1024];
	int32 LineNumber;
};

struct FPlatformStackWalk
{
	/** Always empty: nothing here reads the line tables of the program. Callers show "Unknown". */
	static TArray<FProgramCounterSymbolInfo> GetStack(int32 ignoreCount, int32 maxDepth = 100) { return {}; }
};
