#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"

class FPressed;
class FThingSeeker;
struct FScreenLine;

// Reasons why a `Press` line has no effect, with hints what to do instead. The seeker is null without a player, as in the main menu.

/** Returns why the key or button has no effect now. Empty if it has one. */
FString TellWhyVain(const FPressed& pressed, bool isHeld, const FThingSeeker* seeker);

/**
 * Returns true if the player holds the build gun and the words name a building. There is no button with this name, because buildings are
 * selected in the search window.
 */
bool IsForGun(const TArray<FString>& words, const FThingSeeker* seeker);

/**
 * Returns why a line was impossible, as text that follows the line in the log. Never empty.
 *
 * @param known    reason that concerns the named object; empty if there is none
 * @param screen   the lines on the screen
 */
FString TellWhyImpossible(
	const TArray<FString>& words, const FString& known, const TArray<FScreenLine>& screen, const FThingSeeker* seeker);

/** Replaces names of actions by the player's keys, as in "Press {PlayerActions_Use}". */
FString NameKeys(const TCHAR* text, const FThingSeeker* seeker);
