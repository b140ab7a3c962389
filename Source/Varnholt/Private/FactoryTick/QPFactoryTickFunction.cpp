#include "FactoryTick/QPFactoryTickFunction.h"

#include "Buildables/QPBuildableSubsystem.h"
#include "HAL/PlatformTime.h"
#include "Misc/CoreGlobals.h"

void FFactoryTickFunction::ExecuteTick(float deltaTime, ELevelTick tickType, ENamedThreads::Type, const FGraphEventRef&)
{
	if (!IsValid(Target))
	{
		return;
	}
	GTickFactoryTime = 0.;
	const uint64 start = FPlatformTime::Cycles64();
	Target->TickFactory(deltaTime * Target->CustomTimeDilation, tickType);
	GTickFactoryTime += FPlatformTime::ToSeconds64(FPlatformTime::Cycles64() - start);
}

FString FFactoryTickFunction::DiagnosticMessage()
{
	return Target->GetFullName() + TEXT("[TickFactory]");
}
