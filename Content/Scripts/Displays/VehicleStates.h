#pragma once

#include "Containers/String.h"

class AQPTrain;
class AQPWheeledVehicle;
struct FHitResult;

/**
 * Returns the way to the nearest truck dock, such as "dock 23 m ahead to the left", because docks have no visible mark.
 *
 * If the truck stands in a dock, names the station and whether it lacks power. Empty if no dock is within 50 m.
 */
FString TellOfDock(const AQPWheeledVehicle& truck);
/** Returns what the line of sight hits within 12 m in front of the truck. */
FHitResult FindObstacle(const AQPWheeledVehicle& truck);

/** Example: "waits at a red signal for Stone Train". Empty if the train drives, or if a player drives it. */
FString TellOfRedSignal(const AQPTrain& train);
