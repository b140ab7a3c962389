#pragma once

#include "Containers/Array.h"

/** Where one of the running calls stands in the source. */
struct FProgramCounterSymbolInfo
{
	/** As the compiler was given it. */
	const ANSICHAR* Filename = "";
	int32 LineNumber = 0;
};

/** Finds out which calls are running. The first question in a process reads the line tables of its libraries, which takes a moment. */
struct FPlatformStackWalk
{
	/**
	 * Innermost first, from the caller of whoever asks on.
	 * @param ignoreCount   how many to leave out before that
	 */
	ENGINE_API static TArray<FProgramCounterSymbolInfo> GetStack(int32 ignoreCount, int32 maxDepth = 100);
};
