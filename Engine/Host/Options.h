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

	/** Reads the process's command line. What is wrong with it stands in `outError`. */
	static FHostOptions Read(FString& outError);
	static const char* GetHelp();
};
