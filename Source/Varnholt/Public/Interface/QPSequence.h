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

/** Its sections stand in the order of their times, and no two have the same. */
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
 * A flight of the camera: where it is, where it looks and how wide, at certain times. In between it goes straight from one to the next.
 *
 * It flies by moving a player's body and view, while the body cannot be seen.
 */
USTRUCT(BlueprintType)
struct VARNHOLT_API FQPSequence
{
	GENERATED_BODY()

	static constexpr FFrameRate FrameRate = FFrameRate(30, 1);

	// A key at the time of another takes its place.
	void AddLocationKey(FFrameTime frameTime, const FVector& location);
	void AddRotationKey(FFrameTime frameTime, const FRotator& rotation);
	void AddFOVKey(FFrameTime frameTime, float degrees);

	// What the keys say for a time in seconds; nothing before the first of several.
	TOptional<FVector> FindLocation(float time) const;
	TOptional<FRotator> FindRotation(float time) const;
	TOptional<float> FindFOV(float time) const;
	/** Moves a player's body and view to where they are then. What has no keys stays as it is. */
	void ApplyFrame(APlayerController* player, float time) const;

	/** Begins to fly with the pawn of a player, if there are any keys. */
	void StartPlayback(APawn* pawn);
	/** Once a frame. Answers the time in seconds. */
	float TickPlayback(float deltaSeconds);
	/** Lets the player go where the flight has come to. */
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
	/** For those who show the sequence: a flight always begins at 0. */
	UPROPERTY(SaveGame)
	FFrameTime SequenceStart;
	UPROPERTY(SaveGame)
	FFrameTime SequenceEnd = FFrameTime(150);
	/** Who flies, and whose body it was when the flight began. */
	UPROPERTY()
	TObjectPtr<APawn> Pawn;
	UPROPERTY()
	TObjectPtr<APlayerController> PlayerController;

private:
	bool mIsPlaying = false;
	/** Seconds. */
	float mTime = 0.f;
	float mEndTime = 0.f;
};
