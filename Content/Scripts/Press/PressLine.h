#pragma once

#include "Logging/LogMacros.h"

/** Everything that appears on the screen, and results of `Press` lines. */
DECLARE_LOG_CATEGORY_EXTERN(LogScreen, Log, All);

/** Result of a `Press` line in one frame. Lines run in every frame until they are done. */
enum class EPressResult : uint8
{
	Done,
	Later,
	/** Not possible now, but maybe in a later frame. */
	Impossible,
	/** Failed, and is not tried again. The reason is in the log. */
	Failed
};

/** Times the console command `Press`, which presses keys in the game. All values are in seconds. */
struct FPressClock
{
	/** Time that the build gun's preview needs to follow the player's view. */
	static constexpr float UntilPreviewFollows = 0.3f;

	void Restart() { Time = RealTime = 0.f; }

	/** Game time since the last call of Restart(). */
	float Time = 0.f;
	/** Like Time, but in real time, regardless of the game speed. */
	float RealTime = 0.f;
	/** Time until the next `Press` command may run. */
	float RestTime = 0.f;
};

/** Makes the next `Press` lines wait for another world, which the player has asked for and which takes a moment to load. */
void ExpectTravel();
/** Cancels all waiting `Press` lines, because an error has ended the game that they were meant for. */
void GiveUpPressLines();
