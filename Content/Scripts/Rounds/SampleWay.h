#pragma once

#include "Containers/Array.h"
#include "Math/Box.h"
#include "Misc/Optional.h"
#include "Templates/Function.h"

class AQPCharacterPlayer;

/** The next location on the path of a player on foot. */
struct FSampleStep
{
	FVector Place = FVector::ZeroVector;
	/** True if the path ends there, false if this is a corner. */
	bool IsLast = false;
	/** True if the player has to swim or cross a belt to the end of the path. For swimmers, true if they cannot leave the water there. */
	bool IsHard = false;
	/** Like IsHard, but false if only belts are in the way. */
	bool IsWet = false;
	/** True if the player has to crouch on the way. */
	bool IsLow = false;
	/** True if a belt is in between, onto which the player has to jump. */
	bool IsHigh = false;
	/** Edge on the way to Place over which the player has to walk slowly. See FSampleSurroundings::FindSteepEdge. Unset if there is none. */
	TOptional<FVector> Edge;
	/** Location of the player's eyes at the end of the path. */
	FVector Eyes = FVector::ZeroVector;
	/** True if there is no way to the object, not even if other people and vehicles step aside. */
	bool IsShut = false;
};

/**
 * Returns the next location on the path to an object for a player on foot. Avoids people, buildings, open portals, falls that hurt
 * and, if possible, deep water and belts.
 *
 * Bounds without a size are treated as a location. If somebody stands there, the path ends beside them.
 *
 * Returns the player's own location if that is near enough. If no path leads to the object, the path ends as near as possible.
 *
 * @param isEnough   returns true if the path may end with the eyes at this location; only called for locations within reach
 * @param isBetter   returns true for a preferred location; the path may be a few steps longer to end there
 * @param gridStart   start of the grid of locations that are checked. Should stay the same during a walk, so that each search finds the same
 *                    gaps
 */
FSampleStep FindSampleWay(const AQPCharacterPlayer& body, const FBox& thing, double reach,
	TFunctionRef<bool(const FVector&)> isEnough, TFunctionRef<bool(const FVector&)> isBetter, const FVector& gridStart);

/** Returns false if a player on foot who runs and jumps in this direction for so long could be hurt by a fall. */
bool IsSafeToJump(const AQPCharacterPlayer& body, const FVector& direction, float seconds);
