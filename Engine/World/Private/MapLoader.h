#pragma once

#include "UObject/NameTypes.h"

class UWorld;

/**
 * Makes a fresh world from a map's content: its persistent level holds the placed actors, and nothing has been started.
 *
 * Each call gives another one, since several games of a process may play the same map. Null when there is no such map.
 */
UWorld* MakeWorldFromMap(FName packageName);
/** A short name becomes its package. False when there is no such map. */
bool FindMap(FString& name);
/** For a name that FindMap did not find: the message, with the map that may be meant. */
FString ExplainMissingMap(const FString& name);
