#pragma once

#include "Containers/String.h"

class AQPHologram;

/**
 * Returns where the preview will stand in relation to the floor, wall or similar piece that it connects to, as the player sees it:
 * "; connects to Floor 2, beside it, to the left". If players often want another place, adds where to look for that.
 *
 * Returns an empty text if there is no such piece, or if the preview only hangs on it or makes a hole in it.
 */
FString TellPlaceAtPiece(const AQPHologram& preview);
/** Warns if a floor is too high to jump onto it. */
FString TellHeightOfFloor(const AQPHologram& preview);

/** Returns true for ladders, beams, rows and stacks: the first click sets their place, and the second one their length. */
bool NeedsTwoClicks(const AQPHologram& preview);
/** Returns how far such a preview reaches after the first click, and how to change that. Empty for other previews. */
FString TellReach(const AQPHologram& preview);
