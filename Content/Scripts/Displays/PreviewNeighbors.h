#pragma once

#include "Containers/String.h"

class AQPBuildGun;
class AQPHologram;

/** Returns what the preview is connected to, or which building it replaces. Warns if the building at its start was dismantled. */
FString TellNeighbors(const AQPHologram& preview, bool isHalfDone);
/** Tells players which key they have to hold to replace a wall with a door, or a splitter with a sorter. */
FString TellPlaceToTake(const AQPBuildGun& gun, const AQPHologram& preview);
