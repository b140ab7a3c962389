#pragma once

#include "Containers/String.h"
#include "Math/Vector.h"

class AQPBuildableLadder;
class AQPCharacterPlayer;

// How players climb ladders

/** Returns true if a player with the eyes at this location stands at the height of the ladder's upper end, and does not hang on it. */
bool IsAtTop(const AQPBuildableLadder& ladder, const AQPCharacterPlayer& body, const FVector& eyes);
/** Returns true if a player there can climb by walking straight ahead, or backward at the upper end. */
bool CanClimbFrom(const AQPBuildableLadder& ladder, const AQPCharacterPlayer& body, const FVector& eyes);
/** Returns the nearest ladder that leads up or down from the player's storey and to which they can walk. Null if there is none within 50 m. */
const AQPBuildableLadder* FindLadder(const AQPCharacterPlayer& body, bool isUp);
/** Returns the name of the object that separates a player from the ladder's upper end. Empty if there is none, or if it has no name. */
FString FindObstacleAtTop(const AQPBuildableLadder& ladder, const AQPCharacterPlayer& body);
/** Returns what to type at an end of the ladder to climb it, such as "Press Hold W 2" in quotation marks. */
FString TellClimbing(const AQPBuildableLadder& ladder, bool isUp);
