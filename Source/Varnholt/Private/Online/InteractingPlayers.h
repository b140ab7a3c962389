#pragma once

#include "Containers/Array.h"
#include "UObject/ObjectPtr.h"

class AQPCharacterPlayer;
class UNetConnection;

/**
 * Returns true if the player of the connection is in the list, also while they drive a vehicle. For use in IsPropertyRelevantForConnection.
 */
bool IsPlayerAmong(const UNetConnection& connection, const TArray<TObjectPtr<AQPCharacterPlayer>>& players);
