#pragma once

#include "Math/Box.h"

class AQPCharacterPlayer;

/**
 * Where to go next on foot, to come within reach of a thing and see it: around people, machines and whatever lies there, over flat ground.
 *
 * The body's own place if it is there. If no way leads there, it ends as near as one can come.
 */
FVector FindSampleWay(const AQPCharacterPlayer& body, const FBox& thing, double reach);
