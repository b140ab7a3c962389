#pragma once

#include "Containers/String.h"

class AQPCharacterPlayer;
class AQPHologram;

/** Returns in which direction a belt or pipe starts, and how to rotate it. Empty if the direction is fixed already. */
FString TellStart(const AQPCharacterPlayer* body, const AQPHologram& preview);
/** Returns what the next click does. The preview does not show this. */
FString TellNextClick(const AQPHologram& preview, bool isHalfDone);
/** Returns true if the preview already has a length. Only then its total cost is known. */
bool IsStretched(const AQPHologram& preview, bool isHalfDone);
