#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"
#include "Math/Rotator.h"
#include "Math/Vector.h"
#include "Misc/FrameTime.h"
#include "Misc/Optional.h"
#include "UObject/ObjectPtr.h"
#include "QPSequence.generated.h"

class APawn;
class APlayerController;

USTRUCT(BlueprintType)
struct FQPSequenceKeyFrame
{
	GENERATED_BODY()

	UPROPERTY(SaveGame, BlueprintReadWrite)
	FFrameTime KeyFrameTime;
	UPROPERTY(SaveGame, BlueprintReadWrite)
	bool IsSet = false;
};

USTRUCT(BlueprintType)
struct FQPSequenceFloatKeyFrame : public FQPSequenceKeyFrame
{
	GENERATED_BODY()

	UPROPERTY(SaveGame, BlueprintReadWrite)
	float Value = 0.f;
};

USTRUCT(BlueprintType)
struct FQPSequenceSection
{
	GENERATED_BODY()

	UPROPERTY(SaveGame, BlueprintReadWrite)
	FFrameTime SectionFrameTime;
};

USTRUCT(BlueprintType)
struct FQPSequenceFloatSection : public FQPSequenceSection
{
	GENERATED_BODY()

	UPROPERTY(SaveGame, BlueprintReadWrite)
	FQPSequenceFloatKeyFrame Value;
};

USTRUCT(BlueprintType)
struct FQPSequenceVectorSection : public FQPSequenceSection
{
	GENERATED_BODY()

	UPROPERTY(SaveGame, BlueprintReadWrite)
	FQPSequenceFloatKeyFrame X;
	UPROPERTY(SaveGame, BlueprintReadWrite)
	FQPSequenceFloatKeyFrame Y;
	UPROPERTY(SaveGame, BlueprintReadWrite)
	FQPSequenceFloatKeyFrame Z;
};

/** Base of all tracks. Derived structs contain one section for each keyframe, sorted by time. No two have the same time. */
USTRUCT(BlueprintType)
struct FQPSequenceTrack
{
	GENERATED_BODY()
};

USTRUCT(BlueprintType)
struct FQPSequenceVectorTrack : public FQPSequenceTrack
{
	GENERATED_BODY()

	UPROPERTY(SaveGame, BlueprintReadWrite)
	TArray<FQPSequenceVectorSection> VectorSections;
};

USTRUCT(BlueprintType)
struct FQPSequenceFloatTrack : public FQPSequenceTrack
{
	GENERATED_BODY()

	UPROPERTY(SaveGame, BlueprintReadWrite)
	TArray<FQPSequenceFloatSection> FloatSections;
};

/**
 * A camera path: location, rotation and field of view over time, with linear interpolation.
 *
 * Playback moves the pawn and view of a player, and hides the pawn.
 */
USTRUCT(BlueprintType)
struct VARNHOLT_API FQPSequence
{
	GENERATED_BODY()

	static constexpr FFrameRate FrameRate = FFrameRate(30, 1);

	// A new keyframe replaces an existing one that has the same time.
	void AddLocationKey(FFrameTime frameTime, const FVector& location);
	void AddRotationKey(FFrameTime frameTime, const FRotator& rotation);
	void AddFOVKey(FFrameTime frameTime, float degrees);

	// Interpolated values at a time in seconds. Unset before the first keyframe. A single keyframe applies at all times.
	TOptional<FVector> FindLocation(float time) const;
	TOptional<FRotator> FindRotation(float time) const;
	TOptional<float> FindFOV(float time) const;
	/** Moves the player's pawn and view to the values at this time, in seconds. Tracks without keyframes change nothing. */
	void ApplyFrame(APlayerController* player, float time) const;

	/** Does nothing if there are no keyframes. */
	void StartPlayback(APawn* pawn);
	/** Called once per frame. Returns the playback time in seconds. */
	float TickPlayback(float deltaSeconds);
	/** Ends playback. The player can move again, from the location that playback has reached. */
	void StopPlayback();
	bool IsPlaying() const { return mIsPlaying; }

	void GetDebugInfo(TArray<FString>& out_debugStrings) const;

	UPROPERTY(SaveGame, BlueprintReadWrite)
	FQPSequenceVectorTrack LocationTrack;
	/** X is the roll, Y the pitch and Z the yaw. */
	UPROPERTY(SaveGame, BlueprintReadWrite)
	FQPSequenceVectorTrack RotationTrack;
	UPROPERTY(SaveGame, BlueprintReadWrite)
	FQPSequenceFloatTrack FOVTrack;
	/**
	 * First frame to which players can move the cursor of UQPSequencerWidget. Playback always starts at frame 0, whatever this value is.
	 */
	UPROPERTY(SaveGame)
	FFrameTime SequenceStart;
	UPROPERTY(SaveGame)
	FFrameTime SequenceEnd = FFrameTime(150);
	/** Pawn that playback moves, and the player who controlled it when playback started. */
	UPROPERTY()
	TObjectPtr<APawn> Pawn;
	UPROPERTY()
	TObjectPtr<APlayerController> PlayerController;

private:
	bool mIsPlaying = false;
	/** Elapsed playback time, in seconds. */
	float mTime = 0.f;
	/** Time at which the playback ends, in seconds. */
	float mEndTime = 0.f;
};
