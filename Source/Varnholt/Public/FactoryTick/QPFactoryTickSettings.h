#pragma once

#include "Engine/DeveloperSettings.h"
#include "Math/MathUtility.h"
#include "QPFactoryTickSettings.generated.h"

/** The time of one frame, divided into equal factory steps. */
struct FFactorySteps
{
	/** Total time of all steps. */
	float Time = 0.f;
	int32 Count = 1;

	/** Divides `time` into as few steps as possible, each at most `longestStep` long. Drops the time that needs more than `mostSteps`. */
	static FFactorySteps Cut(float time, float longestStep, int32 mostSteps)
	{
		const float kept = FMath::Min(float(mostSteps) * longestStep, time);
		return {kept, FMath::Max(FMath::Min(FMath::CeilToInt(kept / longestStep), mostSteps), 1)};
	}
	float GetLength() const { return Time / float(Count); }
};

/** Settings for dividing the time of a frame into factory steps. */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPFactoryTickSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	/** Maximum duration of a factory step, in seconds. */
	UPROPERTY(EditAnywhere, Config)
	float mMaxFactoryDeltaTime = 0.f;
	/** Maximum number of steps per frame. In longer frames, the remaining time is dropped, and the factory runs slower. */
	UPROPERTY(EditAnywhere, Config)
	int32 mMaxSubsteps = 0;

	/** Divides the time of a frame into steps. Also used by systems that run in sync with the factory. */
	static FFactorySteps CutTime(float dt);
};
