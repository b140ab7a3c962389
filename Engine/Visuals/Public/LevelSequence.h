#pragma once

#include "CoreMinimal.h"
#include "Misc/FrameTime.h"
#include "UObject/Object.h"
#include "LevelSequence.generated.h"

/**
 * A function that a cutscene calls at a certain time. The function has no parameters. It is called on all actors that are bound to a name.
 */
USTRUCT()
struct FLevelSequenceCue
{
	GENERATED_BODY()

	/** Time at which the function is called, in seconds from the start of the cutscene. */
	UPROPERTY()
	float Time = 0.f;
	UPROPERTY()
	FName Binding;
	UPROPERTY()
	FName Function;
};

/** Cutscene. It consists of a duration and a list of function calls. */
UCLASS()
class ENGINE_API ULevelSequence : public UObject
{
	GENERATED_BODY()

public:
	FFrameRate GetDisplayRate() const { return FFrameRate(FramesPerSecond, 1); }

	/** Duration of the cutscene, in seconds. */
	UPROPERTY()
	float Duration = 0.f;
	UPROPERTY()
	int32 FramesPerSecond = 30;
	UPROPERTY()
	TArray<FLevelSequenceCue> Cues;
};
