#pragma once

#include "Pressed.h"
#include "PressLine.h"

class FThingSeeker;

/** Presses and holds the keys and buttons that a `Press` line names, and types its text. The seeker is null without a player. */
class FHands
{
public:
	explicit FHands(FPressClock& clock) : Clock(clock) {}

	/** True while a `Press` line is not finished, for example while it holds a key. Other lines have to wait during this time. */
	bool AreBusy() const { return !Held.IsEmpty() || !WaitingWords.IsEmpty(); }
	/**
	 * Presses a key or button. Words after its name are typed into a text field. If the field belongs to a button, they are typed before
	 * the press. If the key opens the field, they are typed after the press.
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
	/** Text for the field that the pressed key is about to open. */
	FString WaitingWords;
	bool AreWordsWritten = false;
};
