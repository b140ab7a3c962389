#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"

class APlayerController;
class UQPActorRepresentation;

/** Returns the actors and locations that the player's compass shows, without the player's own character. */
TArray<const UQPActorRepresentation*> FindCompassMarks(const APlayerController& player);
/** Returns the name that the compass shows, with additions such as " (away)" or " with Ben". Empty if the compass shows only an icon. */
FString GetMarkName(const UQPActorRepresentation& mark);
