#pragma once

#include "Containers/String.h"

class AQPCharacterPlayer;
class AQPFactoryHologram;
class AQPHologram;
class AQPSupportedSplineHologram;

/** Warns if no belt fits between the new machine and its neighbor: "; too close to the outlet of Ground Drill ..." */
FString TellMissingRoom(const AQPCharacterPlayer& body, const AQPFactoryHologram& machine);
/** Returns why a belt or pipe has no valid course, and how to correct it. */
FString TellBadCourse(const AQPSupportedSplineHologram& line);
/** Returns whether the lift will carry items up or down. After the first click, also returns where its other end will be. */
FString TellWhereLiftRuns(const AQPCharacterPlayer* body, const AQPHologram& preview, bool isHalfDone);
