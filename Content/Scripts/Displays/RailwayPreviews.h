#pragma once

#include "Containers/String.h"

class AQPCharacterPlayer;
class AQPHologram;
class AQPRailroadTrackHologram;
class UQPRailroadTrackConnectionComponent;

/**
 * Returns what players should know about the preview of a platform, track, car or signal: where it leads, and whether it is useless there.
 * Empty for other previews.
 */
FString TellOfRailway(const AQPCharacterPlayer* body, const AQPHologram& preview);
/** If the preview is too narrow between two tracks, returns which of them has to be shorter. Empty if that does not help. */
FString TellShorterTrack(const AQPRailroadTrackHologram& preview);
/**
 * Returns how the player can look at a place on a track, `inside` cm before its end: " with \"Press Turn 30 -12\"". If something hides the
 * track, returns " from another side".
 */
FString TellTurnToTrack(const AQPCharacterPlayer& body, const UQPRailroadTrackConnectionComponent& end, double inside);
