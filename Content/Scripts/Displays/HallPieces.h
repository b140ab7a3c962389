#pragma once

#include "Containers/String.h"
#include "Math/Box.h"

class AQPCharacterPlayer;
class AQPHologram;

/** Returns the space that the preview takes up, relative to the preview. Invalid for wall sockets and similar attachments. */
FBox GetPreviewBox(const AQPHologram& preview);
/**
 * Returns how much room a blueprint or a drafting room needs, as the player sees it: "; 24 m wide, 16 m deep, 8 m high". For a drafting room,
 * adds how large its blueprints can be.
 */
FString TellSize(const AQPCharacterPlayer* body, const AQPHologram& preview);

/**
 * Returns where the preview will stand in relation to the floor, wall or similar piece that it connects to, as the player sees it:
 * "; connects to Floor 2, beside it, to the left". If players often want another place, adds where to look for that.
 *
 * Returns an empty text if there is no such piece, or if the preview only hangs on it or makes a hole in it.
 */
FString TellPlaceAtPiece(const AQPHologram& preview);
/** Warns if a floor is too high to jump onto it. */
FString TellHeightOfFloor(const AQPHologram& preview);
/** Tells the player in which direction a ramp, stair or walkway rises. */
FString TellRise(const AQPCharacterPlayer* body, const AQPHologram& preview);

/** Returns true for ladders, beams, rows and stacks: the first click sets their place, and the second one their length. */
bool NeedsTwoClicks(const AQPHologram& preview);
/** Returns how far such a preview reaches after the first click, and how to change that. Empty for other previews. */
FString TellReach(const AQPHologram& preview);
