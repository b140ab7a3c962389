#pragma once

#include "Containers/String.h"

class AQPHologram;

/** Warns if no fluid can flow through a pipe: between two outlets or two inlets, or from a machine that makes none. */
FString TellUselessPipe(const AQPHologram& preview);
/** Returns a warning if a pipe touches the new building but will not be connected to it. */
FString TellLoosePipe(const AQPHologram& preview);
/**
 * Returns how to look at the middle of the nearest deep water: " with \"Press Turn 30 -5\"". Empty if there is none in reach, or if something
 * hides it.
 */
FString TellTurnToWater(const AQPHologram& pump);
