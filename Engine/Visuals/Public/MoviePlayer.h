#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"
#include "Delegates/Delegate.h"
#include "Templates/SharedPointer.h"

class SWidget;

enum EMoviePlaybackType
{
	/** Plays each movie once. */
	MT_Normal,
	MT_Looped,
	/** Repeats the last movie. */
	MT_LoadingLoop
};

/** A loading screen and how long it is shown. */
struct ENGINE_API FLoadingScreenAttributes
{
	TSharedPtr<SWidget> WidgetLoadingScreen;
	TArray<FString> MoviePaths;
	/** Shortest time in seconds. -1 means no longer than the loading takes. */
	float MinimumLoadingScreenDisplayTime = -1.f;
	bool bAutoCompleteWhenLoadingCompletes = true;
	bool bMoviesAreSkippable = true;
	bool bWaitForManualStop = false;
	bool bAllowInEarlyStartup = false;
	bool bAllowEngineTick = false;
	EMoviePlaybackType PlaybackType = MT_Normal;

	bool IsValid() const { return WidgetLoadingScreen || !MoviePaths.IsEmpty(); }
};

/** Manages loading screens. Nothing is shown, but the screen and its start are recorded. Game thread. */
class ENGINE_API IGameMoviePlayer
{
public:
	void SetupLoadingScreen(const FLoadingScreenAttributes& attributes);
	/** Returns false if there is nothing to show. */
	bool PlayMovie();

private:
	FLoadingScreenAttributes Attributes;
	bool bIsPlaying = false;
};

/** Returns null on a dedicated server. */
ENGINE_API IGameMoviePlayer* GetMoviePlayer();
