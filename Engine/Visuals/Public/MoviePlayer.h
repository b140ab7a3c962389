#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"
#include "Delegates/Delegate.h"
#include "Templates/SharedPointer.h"

class SWidget;

enum EMoviePlaybackType
{
	/** Each once. */
	MT_Normal,
	MT_Looped,
	/** The last one goes on. */
	MT_LoadingLoop
};

/** What is shown while a map loads, and for how long. */
struct ENGINE_API FLoadingScreenAttributes
{
	TSharedPtr<SWidget> WidgetLoadingScreen;
	TArray<FString> MoviePaths;
	/** Seconds; -1 = no longer than loading takes. */
	float MinimumLoadingScreenDisplayTime = -1.f;
	bool bAutoCompleteWhenLoadingCompletes = true;
	bool bMoviesAreSkippable = true;
	bool bWaitForManualStop = false;
	bool bAllowInEarlyStartup = false;
	bool bAllowEngineTick = false;
	EMoviePlaybackType PlaybackType = MT_Normal;

	bool IsValid() const { return WidgetLoadingScreen || !MoviePaths.IsEmpty(); }
};

/** Shows loading screens: keeps the one it was given, and says whether it was started. Game thread. */
class ENGINE_API IGameMoviePlayer
{
public:
	void SetupLoadingScreen(const FLoadingScreenAttributes& attributes);
	/** False without a screen to show. */
	bool PlayMovie();
	const FLoadingScreenAttributes& GetLoadingScreen() const { return Attributes; }

private:
	FLoadingScreenAttributes Attributes;
	bool bIsPlaying = false;
};

/** Null on a dedicated server. */
ENGINE_API IGameMoviePlayer* GetMoviePlayer();
