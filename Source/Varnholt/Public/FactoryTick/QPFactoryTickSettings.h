#pragma once

#include "Engine/DeveloperSettings.h"
#include "Math/MathUtility.h"
#include "QPFactoryTickSettings.generated.h"

/** A frame's time in equal steps. */
struct FFactorySteps
{
	/** Of all steps together. */
	float Time = 0.f;
	int32 Count = 1;

	/** As few as there can be, but not longer than that. With too many, the rest of the time is dropped. */
	static FFactorySteps Cut(float time, float longestStep, int32 mostSteps)
	{
		const float kept = FMath::Min(float(mostSteps) * longestStep, time);
		return {kept, FMath::Max(FMath::Min(FMath::CeilToInt(kept / longestStep), mostSteps), 1)};
	}
	float GetLength() const { return Time / float(Count); }
};

/** How a frame's time is cut into steps of the factory. */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPFactoryTickSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	/** The longest step, in seconds. */
	UPROPERTY(EditAnywhere, Config)
	float mMaxFactoryDeltaTime = 0.f;
	/** The most steps in a frame. Time beyond them is dropped: a slow machine has a slow factory. */
	UPROPERTY(EditAnywhere, Config)
	int32 mMaxSubsteps = 0;

	/** The same for everything that runs with the factory. */
	static FFactorySteps CutTime(float dt);
};
