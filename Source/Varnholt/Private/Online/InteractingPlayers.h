#pragma once

#include "Containers/Array.h"
#include "UObject/ObjectPtr.h"

class AQPCharacterPlayer;
class UNetConnection;

/** Whether the player behind the connection is one of those, also while driving. For IsPropertyRelevantForConnection. */
bool IsPlayerAmong(const UNetConnection& connection, const TArray<TObjectPtr<AQPCharacterPlayer>>& players);
