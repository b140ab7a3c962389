#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"
#include "Delegates/Delegate.h"
#include "Templates/SharedPointer.h"

class SWidget;

enum EMoviePlaybackType
{
	/** Plays all movies once. */
	MT_Normal,
	MT_Looped,
	/** Plays all movies, then repeats the last one until loading has finished. */
	MT_LoadingLoop
};

/** Content of a loading screen, and how long it is shown. */
struct ENGINE_API FLoadingScreenAttributes
{
	TSharedPtr<SWidget> WidgetLoadingScreen;
	TArray<FString> MoviePaths;
	/** Minimum time for which the screen is shown, in seconds. -1 means that the screen disappears as soon as loading has finished. */
	float MinimumLoadingScreenDisplayTime = -1.f;
	bool bAutoCompleteWhenLoadingCompletes = true;
	bool bMoviesAreSkippable = true;
	bool bWaitForManualStop = false;
	bool bAllowInEarlyStartup = false;
	bool bAllowEngineTick = false;
	EMoviePlaybackType PlaybackType = MT_Normal;

	bool IsValid() const { return WidgetLoadingScreen || !MoviePaths.IsEmpty(); }
};

/** Records when loading screens start (see VisualRecords.h). This engine does not draw them. Game thread only. */
class ENGINE_API IGameMoviePlayer
{
public:
	void SetupLoadingScreen(const FLoadingScreenAttributes& attributes);
	/** Starts the loading screen. Returns false if it has neither a widget nor a movie. */
	bool PlayMovie();

private:
	FLoadingScreenAttributes Attributes;
	bool bIsPlaying = false;
};

/** Returns the object that manages loading screens. Null on a dedicated server. */
ENGINE_API IGameMoviePlayer* GetMoviePlayer();
