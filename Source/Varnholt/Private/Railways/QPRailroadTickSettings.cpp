#include "Railways/QPRailroadTickSettings.h"

#include "UObject/Class.h"

FFactorySteps UQPRailroadTickSettings::CutTime(float dt)
{
	const UQPRailroadTickSettings* const settings = GetDefault<UQPRailroadTickSettings>();
	return FFactorySteps::Cut(dt, FMath::Max(settings->mMaxDeltaTime, 0.001f), settings->mMaxSubsteps);
}
