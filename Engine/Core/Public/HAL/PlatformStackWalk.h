#pragma once

#include "Containers/Array.h"

/** Source location of one call on the stack. */
struct FProgramCounterSymbolInfo
{
	/** Path as it was passed to the compiler. */
	const ANSICHAR* Filename = "";
	int32 LineNumber = 0;
};

/** Reads the call stack. The first call in a process loads the line tables of its libraries, which takes a moment. */
struct FPlatformStackWalk
{
	/**
	 * Returns the calls on the stack, innermost first. Leaves out GetStack, the function that calls it, and `ignoreCount` further
	 * functions.
	 */
	ENGINE_API static TArray<FProgramCounterSymbolInfo> GetStack(int32 ignoreCount, int32 maxDepth = 100);
};
