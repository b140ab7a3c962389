#pragma once

#include "CoreMinimal.h"
#include "Misc/FrameTime.h"
#include "UObject/Object.h"
#include "LevelSequence.generated.h"

/** A moment at which a sequence calls a function without parameters of whoever plays a part. */
USTRUCT()
struct FLevelSequenceCue
{
	GENERATED_BODY()

	/** Seconds from the start. */
	UPROPERTY()
	float Time = 0.f;
	/** The part. */
	UPROPERTY()
	FName Binding;
	UPROPERTY()
	FName Function;
};

/** A cut scene: how long it takes, and what it calls when. */
UCLASS()
class ENGINE_API ULevelSequence : public UObject
{
	GENERATED_BODY()

public:
	FFrameRate GetDisplayRate() const { return FFrameRate(FramesPerSecond, 1); }

	/** Seconds. */
	UPROPERTY()
	float Duration = 0.f;
	UPROPERTY()
	int32 FramesPerSecond = 30;
	UPROPERTY()
	TArray<FLevelSequenceCue> Cues;
};
