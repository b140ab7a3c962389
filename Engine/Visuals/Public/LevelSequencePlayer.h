#pragma once

#include "LevelSequence.h"
#include "UObject/ScriptDelegates.h"
#include "LevelSequencePlayer.generated.h"

class ALevelSequenceActor;

/** How a sequence is played unless the calls say otherwise. */
USTRUCT()
struct FMovieSceneSequencePlaybackSettings
{
	GENERATED_BODY()

	UPROPERTY()
	bool bAutoPlay = false;
	/** How often it begins anew; -1 = for ever. */
	UPROPERTY()
	int32 LoopCount = 0;
	UPROPERTY()
	float PlayRate = 1.f;
	/** Seconds. */
	UPROPERTY()
	float StartTime = 0.f;
};

enum class EUpdatePositionMethod : uint8
{
	/** All that lies between happens. */
	Play,
	/** What lies between is left out. */
	Jump,
	Scrub
};

/** Where to go, and how. */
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

/** Plays a cut scene in the world's time, on servers too. Lies below its sequence actor. */
UCLASS()
class ENGINE_API ULevelSequencePlayer : public UObject
{
	GENERATED_BODY()

public:
	/** With an actor of its own. Null only for a null sequence or world. */
	static ULevelSequencePlayer* CreateLevelSequencePlayer(UObject* worldContext, ULevelSequence* sequence,
		FMovieSceneSequencePlaybackSettings settings, ALevelSequenceActor*& outActor);

	void Play();
	void Pause();
	/** Back to the start. Nobody is told that it finished. */
	void Stop();
	bool IsPlaying() const { return bPlaying; }
	bool IsPaused() const { return !bPlaying && Position > 0.f; }
	void SetPlayRate(float rate) { PlaybackSettings.PlayRate = rate; }

	FQualifiedFrameTime GetCurrentTime() const;
	FQualifiedFrameTime GetDuration() const;
	void SetPlaybackPosition(FMovieSceneSequencePlaybackParams params);
	/** The owning actor's frame. */
	void Update(float deltaSeconds);

	/** Once, when it has played to its end. */
	UPROPERTY(BlueprintAssignable)
	FOnMovieSceneSequencePlayerEvent OnFinished;
	UPROPERTY(BlueprintAssignable)
	FOnMovieSceneSequencePlayerEvent OnPlay;
	UPROPERTY(BlueprintAssignable)
	FOnMovieSceneSequencePlayerEvent OnStop;

private:
	friend class ALevelSequenceActor;

	ALevelSequenceActor* GetSequenceActor() const;
	/** Calls what lies between, the end included. False when one of the calls stopped or moved the player. */
	bool MoveTo(float seconds);

	UPROPERTY()
	FMovieSceneSequencePlaybackSettings PlaybackSettings;
	float Position = 0.f;
	int32 LoopsLeft = 0;
	bool bPlaying = false;
	/** Changes with every call that decides where playback goes. */
	int32 Turn = 0;
};
