#pragma once

#include "LevelSequence.h"
#include "UObject/ScriptDelegates.h"
#include "LevelSequencePlayer.generated.h"

class ALevelSequenceActor;

/** Default settings for the playback of a sequence. */
USTRUCT()
struct FMovieSceneSequencePlaybackSettings
{
	GENERATED_BODY()

	UPROPERTY()
	bool bAutoPlay = false;
	/** Number of repetitions. -1 means endless. */
	UPROPERTY()
	int32 LoopCount = 0;
	UPROPERTY()
	float PlayRate = 1.f;
	/** In seconds. */
	UPROPERTY()
	float StartTime = 0.f;
};

enum class EUpdatePositionMethod : uint8
{
	/** Runs all calls between the old and the new position. */
	Play,
	/** Skips the calls between the old and the new position. */
	Jump,
	Scrub
};

/** New position, and how to move there. */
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

/** Plays a sequence in the world's time, also on servers. The outer is the sequence actor. */
UCLASS()
class ENGINE_API ULevelSequencePlayer : public UObject
{
	GENERATED_BODY()

public:
	/** Creates a player with its own actor. Returns null only if the sequence or the world is null. */
	static ULevelSequencePlayer* CreateLevelSequencePlayer(UObject* worldContext, ULevelSequence* sequence,
		FMovieSceneSequencePlaybackSettings settings, ALevelSequenceActor*& outActor);

	void Play();
	void Pause();
	/** Returns to the start. OnFinished is not raised. */
	void Stop();
	bool IsPlaying() const { return bPlaying; }
	bool IsPaused() const { return !bPlaying && Position > 0.f; }
	void SetPlayRate(float rate) { PlaybackSettings.PlayRate = rate; }

	FQualifiedFrameTime GetCurrentTime() const;
	FQualifiedFrameTime GetDuration() const;
	void SetPlaybackPosition(FMovieSceneSequencePlaybackParams params);
	/** Called by the owning actor in each frame. */
	void Update(float deltaSeconds);

	/** Raised once when the sequence has played to its end. */
	UPROPERTY(BlueprintAssignable)
	FOnMovieSceneSequencePlayerEvent OnFinished;
	UPROPERTY(BlueprintAssignable)
	FOnMovieSceneSequencePlayerEvent OnPlay;
	UPROPERTY(BlueprintAssignable)
	FOnMovieSceneSequencePlayerEvent OnStop;

private:
	friend class ALevelSequenceActor;

	ALevelSequenceActor* GetSequenceActor() const;
	/** Runs the calls up to and including the new position. Returns false if one of them stopped or moved the player. */
	bool MoveTo(float seconds);

	UPROPERTY()
	FMovieSceneSequencePlaybackSettings PlaybackSettings;
	float Position = 0.f;
	int32 LoopsLeft = 0;
	bool bPlaying = false;
	/** Increased by each call that controls the playback. Shows whether a sequence call has changed it. */
	int32 Turn = 0;
};
