#pragma once

#include "Containers/String.h"

class AQPWheeledVehicle;
struct FHitResult;

/**
 * "dock 23 m ahead to the left", or that the truck stands in one, and why it does not go on. Where trucks are loaded lies beside a station,
 * and nothing marks it. Empty far from all of them.
 */
FString TellOfDock(const AQPWheeledVehicle& truck);
/** What stands right before it, if anything does. */
FHitResult FindObstacle(const AQPWheeledVehicle& truck);
