#pragma once

#include "CoreMinimal.h"
#include "Misc/FrameTime.h"
#include "UObject/Object.h"
#include "LevelSequence.generated.h"

/** A call during a sequence: a function without parameters on all actors that are bound to a name. */
USTRUCT()
struct FLevelSequenceCue
{
	GENERATED_BODY()

	/** In seconds from the start. */
	UPROPERTY()
	float Time = 0.f;
	UPROPERTY()
	FName Binding;
	UPROPERTY()
	FName Function;
};

/** A cutscene: its duration and its calls. */
UCLASS()
class ENGINE_API ULevelSequence : public UObject
{
	GENERATED_BODY()

public:
	FFrameRate GetDisplayRate() const { return FFrameRate(FramesPerSecond, 1); }

	/** In seconds. */
	UPROPERTY()
	float Duration = 0.f;
	UPROPERTY()
	int32 FramesPerSecond = 30;
	UPROPERTY()
	TArray<FLevelSequenceCue> Cues;
};
