#pragma once

#include "Logging/LogMacros.h"

/** What stands on the screen, and what becomes of the lines that somebody types behind `Press`. */
DECLARE_LOG_CATEGORY_EXTERN(LogScreen, Log, All);

/** What a line has come to in this frame. It is carried out in every one until it is done. */
enum class EPressResult : uint8
{
	Done,
	Later,
	/** Nobody can do that at the moment. Maybe in the next one. */
	Impossible,
	/** It has led to nothing, and the log says why. */
	Failed
};

/** The time of the line that is carried out, in seconds. */
struct FPressClock
{
	/** Of the build gun, after a look elsewhere. Until then a click means what was there before. */
	static constexpr float UntilPreviewFollows = 0.3f;

	void Restart() { Time = RealTime = 0.f; }

	/** Since it began, or since the last of its keys went down. */
	float Time = 0.f;
	/** The same for the player at the screen, however fast the game goes. */
	float RealTime = 0.f;
	/** Until this or the next line goes on: the hands have yet to do what a key began, or the preview to follow the eyes. */
	float RestTime = 0.f;
};
