#pragma once

#include "Pressed.h"
#include "PressLine.h"

class FThingSeeker;

/** Presses and holds the keys and buttons that a line names, and writes its words. The seeker is null where nobody walks about. */
class FHands
{
public:
	explicit FHands(FPressClock& clock) : Clock(clock) {}

	/** In the middle of a line: nothing else may be pressed. */
	bool AreBusy() const { return !Held.IsEmpty() || !WaitingWords.IsEmpty(); }
	/** A key or a button. The words behind it are written first, or into the line that comes with it. */
	EPressResult Press(const TArray<FString>& words, const FThingSeeker* seeker);
	/** "Left Control + C": all but the last are held meanwhile. */
	EPressResult PressTogether(const TArray<FString>& words);
	/** "W + D 3": for three seconds, or for one where no time is given. */
	EPressResult Hold(const TArray<FString>& words, const FThingSeeker* seeker);
	/** The line is over. */
	void LetGo();

private:
	EPressResult WriteWaitingWords(const TArray<FString>& words);

	FPressClock& Clock;
	/** What is held down for a while, or for the sake of another key. */
	TArray<FPressed> Held;
	/** For the line that comes with what was pressed. */
	FString WaitingWords;
	bool AreWordsWritten = false;
};
