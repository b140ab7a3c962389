#include "FactoryTick/QPFactoryTickSettings.h"

#include "CoreMinimal.h"
#include "UObject/Class.h"

FFactorySteps UQPFactoryTickSettings::CutTime(float dt)
{
	/** Defaults without configuration. An average computer can run these steps. */
	constexpr float DefaultStep = 0.05f;
	constexpr int32 DefaultStepCount = 5;
	/** The step number is stored in one byte. */
	constexpr int32 MostSteps = 256;

	const UQPFactoryTickSettings* const settings = GetDefault<UQPFactoryTickSettings>();
	const float longestStep = settings->mMaxFactoryDeltaTime > 0.f ? settings->mMaxFactoryDeltaTime : DefaultStep;
	const int32 mostSteps = settings->mMaxSubsteps >= 1 ? FMath::Min(settings->mMaxSubsteps, MostSteps) : DefaultStepCount;
	return FFactorySteps::Cut(dt, longestStep, mostSteps);
}
