#pragma once

#include "Containers/Array.h"

class APlayerController;
class UQPActorRepresentation;

/** What that player's compass shows, but for the player. */
TArray<const UQPActorRepresentation*> FindCompassMarks(const APlayerController& player);
