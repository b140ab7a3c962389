#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"

class APlayerController;
class UQPActorRepresentation;

/** What that player's compass shows, but for the player. */
TArray<const UQPActorRepresentation*> FindCompassMarks(const APlayerController& player);
/** Empty for a mark that only shows a picture. */
FString GetMarkName(const UQPActorRepresentation& mark);
