#pragma once

#include "Pressed.h"
#include "PressLine.h"

class FThingSeeker;

/** Presses and holds the keys and buttons that a `Press` line names, and types its text. The seeker is null without a player. */
class FHands
{
public:
	explicit FHands(FPressClock& clock) : Clock(clock) {}

	/** True while a `Press` command is not finished. The next command has to wait. */
	bool AreBusy() const { return !Held.IsEmpty() || !WaitingWords.IsEmpty() || NumTaps > 0; }
	/** Presses a key or button, then types the remaining words. For example, "N Smelter" presses N and types "Smelter". */
	EPressResult Press(const TArray<FString>& words, const FThingSeeker* seeker);
	/**
	 * Presses a combination such as "Left Control + C". The last key is pressed while the others are held. Then types the remaining words, as
	 * Press() does.
	 */
	EPressResult PressTogether(const TArray<FString>& words, const FThingSeeker* seeker);
	/** Holds keys down, for example for 3 seconds with "W + D 3". Without a number, holds them for one second. */
	EPressResult Hold(const TArray<FString>& words, const FThingSeeker* seeker);
	/** Releases all keys. Called when a `Press` console command is finished. */
	void LetGo();

private:
	EPressResult WriteWaitingWords(const TArray<FString>& words, const FThingSeeker* seeker);
	/** Presses a key twice, fast enough for a double press. */
	EPressResult PressTwice(const FPressed& key);
	/** Turns the mouse wheel, for example 9 times with "Mouse Wheel Up 9", and tells how far the preview was rotated. */
	EPressResult TurnWheel(const FPressed& wheel, const FThingSeeker* seeker);

	FPressClock& Clock;
	/** Keys and buttons that are held down at the moment. */
	TArray<FPressed> Held;
	/** Text to type as soon as the pressed key has opened a text field. */
	FString WaitingWords;
	bool AreWordsWritten = false;
	/** True if WaitingWords selects something for the build gun. */
	bool NeedsGun = false;
	/** Time of the clock from which the next command can run after WaitingWords were typed. */
	float ReadyTime = 0.f;
	/** Number of times that the current command has clicked, turned the mouse wheel, pressed the jump key, or repeated a held key. */
	int32 NumTaps = 0;
	/** False in the frame in which the jump key is released, so that it can be pressed again. */
	bool IsJumpHeld = true;
	/** Value of Clock.Time when the jump key was last pressed. */
	float JumpTime = 0.f;
	/** Rotation of the preview before the first turn of the mouse wheel, in degrees. */
	double YawBefore = 0;
};
