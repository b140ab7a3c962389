#pragma once

#include "Pressed.h"
#include "PressLine.h"

class FThingSeeker;

/** Presses and holds the keys and buttons that a `Press` line names, and types its text. The seeker is null without a player. */
class FHands
{
public:
	explicit FHands(FPressClock& clock) : Clock(clock) {}

	/** True while a `Press` console command is not finished, for example while it holds a key. The next command has to wait. */
	bool AreBusy() const { return !Held.IsEmpty() || !WaitingWords.IsEmpty(); }
	/**
	 * Presses a key or button. Words after its name are typed into the text field beside the button, or into the one that the key opens.
	 * For example, "N Smelter" presses N and types "Smelter".
	 */
	EPressResult Press(const TArray<FString>& words, const FThingSeeker* seeker);
	/** Presses a combination such as "Left Control + C". All keys but the last one are held before the last one is pressed. */
	EPressResult PressTogether(const TArray<FString>& words);
	/** Holds keys down, for example for 3 seconds with "W + D 3". Without a number, holds them for one second. */
	EPressResult Hold(const TArray<FString>& words, const FThingSeeker* seeker);
	/** Releases all keys. Called when a `Press` console command is finished. */
	void LetGo();

private:
	EPressResult WriteWaitingWords(const TArray<FString>& words);

	FPressClock& Clock;
	/** Keys and buttons that are held down at the moment. */
	TArray<FPressed> Held;
	/** Text to type as soon as the pressed key has opened a text field. */
	FString WaitingWords;
	bool AreWordsWritten = false;
};
