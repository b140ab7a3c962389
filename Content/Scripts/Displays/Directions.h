#pragma once

#include "Containers/String.h"
#include "Math/Vector.h"

class AActor;
class APawn;

/**
 * Returns distance and direction, such as "23 m ahead to the left", or "6 m ahead, 4 m higher" for a place on another storey.
 *
 * The direction is relative to the view on foot, and to the vehicle's heading otherwise.
 */
SAMPLESCRIPTS_API FString TellWay(const APawn& pawn, const FVector& place);
/** Returns the height of the place above the pawn's feet, in cm. Negative if it is lower, 0 if the difference is small. */
double GetRise(const APawn& pawn, const FVector& place);
/** Example: "ahead to the left" */
SAMPLESCRIPTS_API FString TellDirection(const APawn& pawn, const FVector& place);
/** Returns a horizontal direction as the pawn sees it, such as "to the left". For the direction from a thing to the pawn, "toward you". */
FString TellSide(const APawn& pawn, const FVector& direction);
/** Returns the side of a thing on which `offset` lies, as the pawn sees it: "left", "right", "near" or "far". "middle" if it is short. */
const TCHAR* TellSideOf(const APawn& pawn, const AActor& thing, const FVector& offset);
/** Returns the side from which trains enter a station, such as "to the left". Platforms belong on that side. Also works for a preview. */
SAMPLESCRIPTS_API FString TellArrivals(const APawn& pawn, const AActor& station);
/** Returns the direction of travel of the trains that a signal controls, such as "to the left". Accepts previews. */
SAMPLESCRIPTS_API FString TellGuardedWay(const APawn& pawn, const AActor& signal);
/** Returns where a switch leads, as seen from an arriving train: "to the left", "straight ahead" or "to the right". */
FString TellSwitchPosition(int32 position, int32 numPositions);
/** Returns the command with which a player looks at a place: "\"Press Turn 30 -5\"". Rounds its angles to `precision` degrees. */
FString TellTurnTo(const APawn& pawn, const FVector& place, double precision = 1);
