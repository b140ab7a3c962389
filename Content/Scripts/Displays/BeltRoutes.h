#pragma once

#include "Containers/String.h"

class AActor;

/**
 * Returns which buildings the belts of a building lead from and to: "gets items from Ground Drill 1, passes items to Small Smelter 2".
 * Empty if no belt is connected. Accepts belts, too.
 */
FString TellBeltRoutes(const AActor& building);
