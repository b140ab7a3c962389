#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"
#include "Math/Vector.h"

class FPressed;
class FThingSeeker;
struct FScreenLine;

// Reasons why a `Press` line has no effect, with hints what to do instead. The seeker is null without a player, as in the main menu.

/** Returns why the key or button has no effect now. Empty if it has one. */
FString TellWhyVain(const FPressed& pressed, bool isHeld, const FThingSeeker* seeker);

/** Returns what stops a player who walks in this direction, and how to pass it. Empty if there is nothing within a few steps. */
FString TellObstacle(const FVector& direction, const FThingSeeker& seeker);

/** Returns that there is no object with this name. If only its number is wrong, adds the name of the nearest object of this kind. */
FString TellOfMissing(const FString& name, const FThingSeeker* seeker);

/** Returns true if the player holds the build gun, and `words` name a building, blueprint or paint. */
bool IsForGun(const TArray<FString>& words, const FThingSeeker* seeker);

/**
 * Returns why a `Press` command was not possible, as the end of a log message. Never empty.
 *
 * @param known   reason that is already known; may be empty
 * @param screen   texts and buttons that the player sees
 */
FString TellWhyImpossible(
	const TArray<FString>& words, const FString& known, const TArray<FScreenLine>& screen, const FThingSeeker* seeker);

/** Replaces names of actions by the player's keys, as in "Press {PlayerActions_Use}". */
FString NameKeys(const TCHAR* text, const FThingSeeker* seeker);
/** Answer to commands that the dead cannot carry out. Contains the name of an action for NameKeys. */
inline constexpr const TCHAR* YouAreDead = TEXT("You are dead. Type \"Press {PlayerActions_Respawn}\" to continue");
