#pragma once

#include "Net/LineTrouble.h"

/**
 * Conditions under which a test runs: normally a perfect connection, new worlds, and rare garbage collections. Environment variables change
 * them for all tests of a program: see "Long trials" in ARCHITECTURE.md.
 *
 * Tests that only make sense under the normal conditions begin with `EXACT_`, for example because they check the order of packets.
 */
struct FTestConditions
{
	/** Connection between server and clients of an FNetBench, until the test sets another one. */
	FLineConditions Line;
	/** Determines which packets are delayed or lost. */
	uint32 Seed = 1;
	/** Age of new games, in seconds. */
	double WorldAge = 0.;
	bool CollectsGarbageInEachFrame = false;

	/** Returns the conditions of the current test. */
	static const FTestConditions& Get();
};

/** Reads the environment variables, and applies them before each test. Called once by the main function. */
void SetUpConditions();

/** Ends a frame of the engine, after all worlds have run it. */
void FinishTestFrame(float deltaSeconds);
