#pragma once

#include "LevelSequence.h"
#include "UObject/ScriptDelegates.h"
#include "LevelSequencePlayer.generated.h"

class ALevelSequenceActor;

USTRUCT()
struct FMovieSceneSequencePlaybackSettings
{
	GENERATED_BODY()

	UPROPERTY()
	bool bAutoPlay = false;
	/** Number of times that the cutscene is repeated after it was played once. -1 means that it is repeated endlessly. */
	UPROPERTY()
	int32 LoopCount = 0;
	UPROPERTY()
	float PlayRate = 1.f;
	/** Position at which the playback starts, in seconds. */
	UPROPERTY()
	float StartTime = 0.f;
};

enum class EUpdatePositionMethod : uint8
{
	/** Calls all functions that the cutscene contains between the old and the new position. */
	Play,
	/** Skips all functions that the cutscene contains between the old and the new position. */
	Jump,
	Scrub
};

/** New position in a cutscene. UpdateMethod decides whether the functions between the old and the new position are called or skipped. */
struct FMovieSceneSequencePlaybackParams
{
	FMovieSceneSequencePlaybackParams(float seconds, EUpdatePositionMethod updateMethod)
		: Time(seconds), UpdateMethod(updateMethod)
	{
	}

	float Time;
	EUpdatePositionMethod UpdateMethod;
};

DECLARE_DYNAMIC_MULTICAST_DELEGATE(FOnMovieSceneSequencePlayerEvent);

/** Plays a cutscene, on servers too. It advances with the world time. The outer object is the ALevelSequenceActor. */
UCLASS()
class ENGINE_API ULevelSequencePlayer : public UObject
{
	GENERATED_BODY()

public:
	/** Creates an ALevelSequenceActor and returns its ULevelSequencePlayer. Returns null if `sequence` or the world is null. */
	static ULevelSequencePlayer* CreateLevelSequencePlayer(UObject* worldContext, ULevelSequence* sequence,
		FMovieSceneSequencePlaybackSettings settings, ALevelSequenceActor*& outActor);

	void Play();
	void Pause();
	/** Stops the playback and returns to the start of the cutscene. Does not raise OnFinished. */
	void Stop();
	bool IsPlaying() const { return bPlaying; }
	bool IsPaused() const { return !bPlaying && Position > 0.f; }
	void SetPlayRate(float rate) { PlaybackSettings.PlayRate = rate; }

	FQualifiedFrameTime GetCurrentTime() const;
	FQualifiedFrameTime GetDuration() const;
	void SetPlaybackPosition(FMovieSceneSequencePlaybackParams params);
	/** Advances the cutscene. Called by the ALevelSequenceActor in each frame. */
	void Update(float deltaSeconds);

	/** Raised when the cutscene has been played to its end, after all repetitions. */
	UPROPERTY(BlueprintAssignable)
	FOnMovieSceneSequencePlayerEvent OnFinished;
	UPROPERTY(BlueprintAssignable)
	FOnMovieSceneSequencePlayerEvent OnPlay;
	UPROPERTY(BlueprintAssignable)
	FOnMovieSceneSequencePlayerEvent OnStop;

private:
	friend class ALevelSequenceActor;

	ALevelSequenceActor* GetSequenceActor() const;
	/** Moves to a position and calls the functions of all cues up to there. Returns false if a cue has changed the playback. */
	bool MoveTo(float seconds);

	UPROPERTY()
	FMovieSceneSequencePlaybackSettings PlaybackSettings;
	float Position = 0.f;
	int32 LoopsLeft = 0;
	bool bPlaying = false;
	/** Incremented by Play, Stop and similar functions. If the cutscene itself calls one, MoveTo notices it and ends its update. */
	int32 Turn = 0;
};
