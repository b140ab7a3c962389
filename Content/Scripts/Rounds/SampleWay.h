#pragma once

#include "Containers/Array.h"
#include "Math/Box.h"
#include "Templates/Function.h"

class AQPCharacterPlayer;

/**
 * Where to go next on foot, to come within reach of a thing: around people, machines and whatever lies there, over flat ground. Never
 * through an open portal, and through deep water only where that saves a long way, or where there is no other.
 * A thing without size is a place: if somebody stands there, the way ends beside them.
 *
 * The body's own place if it is there. If no way leads there, it ends as near as one can come.
 *
 * @param isEnough   whether somebody whose eyes are there need not go on. Only asked for places within reach
 * @param isBetter   whether it is worth a few more steps to stand there rather than at the nearest place that is enough
 * @param outIsEnd   the way ends there. Else it is a corner, and goes on
 */
FVector FindSampleWay(const AQPCharacterPlayer& body, const FBox& thing, double reach,
	TFunctionRef<bool(const FVector&)> isEnough, TFunctionRef<bool(const FVector&)> isBetter, bool& outIsEnd);
