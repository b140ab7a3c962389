#pragma once

#include "Containers/Array.h"
#include "UObject/NameTypes.h"

class APlayerController;
class FText;
struct FEnhancedActionKeyMapping;
struct FKey;

/**
 * The button that does what the key of that name does, among these. Both ways to steer share an action: then it is the one for the same
 * way. None when there is no such button or key.
 */
FKey FindGamepadKey(const TArray<FEnhancedActionKeyMapping>& mappings, FName name);

/** "Look at the ore and hold {PlayerActions_Use}", with the key of the device that the player has in hand. */
FText NameKeysIn(const FText& text, APlayerController* player);
