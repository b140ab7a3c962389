#pragma once

#include "Containers/Array.h"
#include "Math/Box.h"
#include "Templates/Function.h"

class AQPCharacterPlayer;

/**
 * Returns the next place on the way to an object for a player on foot. Avoids people, buildings, open portals and, if possible, deep water.
 *
 * If the bounds have no size, they are a place. If somebody stands there, the way ends beside them.
 *
 * Returns the player's own place if that is near enough. If no way leads to the object, the way ends as near as possible.
 *
 * @param isEnough   returns true if the way may end with the eyes there; only called for places within reach
 * @param isBetter   returns true if a place is worth a few more steps than the nearest one that is enough
 * @param outIsEnd   true if the way ends at the returned place, false if it is a corner
 */
FVector FindSampleWay(const AQPCharacterPlayer& body, const FBox& thing, double reach,
	TFunctionRef<bool(const FVector&)> isEnough, TFunctionRef<bool(const FVector&)> isBetter, bool& outIsEnd);
