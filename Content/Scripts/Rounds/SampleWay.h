#pragma once

#include "Containers/Array.h"
#include "Math/Box.h"

class AQPCharacterPlayer;

/**
 * Where to go next on foot, to come within reach of a thing and see it: around people, machines and whatever lies there, over flat ground.
 * A thing without size is a place: if somebody stands there, the way ends beside them.
 *
 * The body's own place if it is there. If no way leads there, it ends as near as one can come.
 *
 * @param blindPlaces from where the thing was not seen after all
 */
FVector FindSampleWay(const AQPCharacterPlayer& body, const FBox& thing, double reach, const TArray<FVector>& blindPlaces);
/** Whether that is one of them. */
bool IsBlindPlace(const FVector& location, const TArray<FVector>& blindPlaces);
