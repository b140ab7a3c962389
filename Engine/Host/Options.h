#pragma once

#include "Containers/String.h"

/** Options from the command line. */
struct FHostOptions
{
	bool ShowHelp = false;
	bool DedicatedServer = false;
	/** Seconds of game time for each frame, without waiting between frames. 0 means that the clock is used. */
	double FixedStep = 0.;
	/** Seconds of game time after which the program ends. 0 means never. */
	double PlayFor = 0.;
	/** Console commands that run in the first frame. */
	TArray<FString> Commands;

	/** Reads the arguments of `main`, and stores them in FCommandLine. Sets `outError` if an argument is unknown or invalid. */
	static FHostOptions Read(int32 argc, const ANSICHAR* const* argv, FString& outError);
	static FString GetHelp();
};
