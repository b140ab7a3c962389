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

/** Clock for the console command `Press`. All values are durations in seconds. */
struct FPressClock
{
	/** Time until the build gun's preview has followed the view. Earlier clicks would use the previous location. */
	static constexpr float UntilPreviewFollows = 0.3f;

	void Restart() { Time = RealTime = 0.f; }

	/** Game time since the last call of Restart: when the current `Press` command began, or later when it pressed a key. */
	float Time = 0.f;
	/** Like Time, but in real time, regardless of the game speed. */
	float RealTime = 0.f;
	/** Time until the next `Press` command may run, because the character or the preview still has to react. */
	float RestTime = 0.f;
};
