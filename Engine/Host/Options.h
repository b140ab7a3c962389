#pragma once

#include "Containers/String.h"

/** What the person who started the program wants of it. */
struct FHostOptions
{
	bool ShowHelp = false;
	bool DedicatedServer = false;
	/** Seconds of game time in each frame, as fast as frames go; 0 keeps to the clock. */
	double FixedStep = 0.;
	/** Seconds of game time after which the program ends by itself; 0 = never. */
	double PlayFor = 0.;
	/** Console commands for the first frame. */
	TArray<FString> Commands;

	/**
	 * Reads the arguments of `main`, and sets the command line in which everybody else finds theirs: the place to go first, then the
	 * switches. What is wrong with them stands in `outError`: nothing is ignored.
	 */
	static FHostOptions Read(int32 argc, const ANSICHAR* const* argv, FString& outError);
	static FString GetHelp();
};
