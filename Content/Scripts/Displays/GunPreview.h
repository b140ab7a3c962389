#pragma once

#include "Containers/String.h"
#include "Math/Vector.h"

class AQPBuildGun;
class AQPCharacterPlayer;
class AQPHologram;
class APawn;
class UActorComponent;
class UQPRailroadTrackConnectionComponent;

/**
 * Returns what players should know about a preview before they click: where its inlets and outlets are, what it connects to, and what
 * the next click does. Warns if the building would be useless there.
 *
 * @param isHalfDone   true if the preview is placed and needs another click
 */
FString TellOfPreview(const AQPBuildGun& gun, const AQPHologram& preview, bool isHalfDone);

/** Returns the connection and the full name of its owner. If there are several, also which one: "the left outlet of Splitter 2" */
FString DescribeEndAsSeen(const UActorComponent& end, const APawn* viewer);

/**
 * Returns length and bend of a track that leads from the direction `start` to the direction `end`, as its preview shows them: "36 m long,
 * turns 12 degrees to the right"
 */
FString DescribeTrack(double length, const FVector& start, const FVector& end);

/**
 * Returns how the player can look at a place on a track, `inside` cm before its end: " with \"Press Turn 30 -12\"". If something hides the
 * track, returns " from another side".
 */
FString TellTurnToTrack(const AQPCharacterPlayer& body, const UQPRailroadTrackConnectionComponent& end, double inside);

/** Returns true if the preview already has a length. Only then its total cost is known. */
bool IsStretched(const AQPHologram& preview, bool isHalfDone);
