#pragma once

#include "UObject/NameTypes.h"

class UWorld;

/**
 * Creates a new world from a map's content. The placed actors are in the world's persistent level and have not begun play.
 *
 * Each call creates a separate world, because several game instances in one process can use the same map. Returns null if there is no such
 * map.
 */
UWorld* MakeWorldFromMap(FName packageName);
/** Replaces a short map name with its package name. Returns false if there is no such map. */
bool FindMap(FString& name);
/** Returns the error message for a map name that FindMap did not find. The message suggests a similar map. */
FString ExplainMissingMap(const FString& name);
