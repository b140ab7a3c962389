#pragma once

#include "Engine/DeveloperSettings.h"
#include "Math/MathUtility.h"
#include "QPFactoryTickSettings.generated.h"

/** A frame's time, divided into equal steps. */
struct FFactorySteps
{
	/** Total time of all steps. */
	float Time = 0.f;
	int32 Count = 1;

	/** Uses as few steps as possible without exceeding the longest one. Time beyond the maximum number of steps is dropped. */
	static FFactorySteps Cut(float time, float longestStep, int32 mostSteps)
	{
		const float kept = FMath::Min(float(mostSteps) * longestStep, time);
		return {kept, FMath::Max(FMath::Min(FMath::CeilToInt(kept / longestStep), mostSteps), 1)};
	}
	float GetLength() const { return Time / float(Count); }
};

/** How a frame's time is divided into steps of the factory. */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPFactoryTickSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	/** The longest step, in seconds. */
	UPROPERTY(EditAnywhere, Config)
	float mMaxFactoryDeltaTime = 0.f;
	/** Maximum number of steps per frame. Time beyond that is dropped, so the factory runs slower on a slow computer. */
	UPROPERTY(EditAnywhere, Config)
	int32 mMaxSubsteps = 0;

	/** Divides the time for everything that runs in sync with the factory. */
	static FFactorySteps CutTime(float dt);
};
