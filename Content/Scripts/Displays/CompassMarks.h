#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"

class APlayerController;
class UQPActorRepresentation;

/** Returns the visible marks on the player's compass, without the player's own. */
TArray<const UQPActorRepresentation*> FindCompassMarks(const APlayerController& player);
/** Returns the name with additions such as " (away)" or " with Ben". Empty for a mark that only has an icon. */
FString GetMarkName(const UQPActorRepresentation& mark);
