#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"

class FPressed;
class FThingSeeker;
struct FScreenLine;

// Why what somebody has typed does nothing, and what would. The seeker is null where nobody walks about, as in the main menu.

/** Of a key or a button, at the moment. Empty when it does something. */
FString TellWhyVain(const FPressed& pressed, bool isHeld, const FThingSeeker* seeker);

/** The gun is out, and somebody asks for a building as if it were a button. */
bool IsForGun(const TArray<FString>& words, const FThingSeeker* seeker);

/**
 * Of a line that has come to nothing, to be read behind it. Never empty.
 *
 * @param known    of the thing that it names; empty for nothing
 * @param screen   as it was told
 */
FString TellWhyImpossible(
	const TArray<FString>& words, const FString& known, const TArray<FScreenLine>& screen, const FThingSeeker* seeker);

/** "Press {PlayerActions_Use}", with the key that the player has for it. */
FString NameKeys(const TCHAR* text, const FThingSeeker* seeker);
