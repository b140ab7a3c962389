#include "Environment/QPTimeOfDaySubsystem.h"

#include "Engine/Engine.h"
#include "Engine/World.h"
#include "Framework/QPWorldSettings.h"

AQPTimeOfDaySubsystem* AQPTimeOfDaySubsystem::Get(const UObject* worldContext)
{
	const UWorld* const world = GEngine->GetWorldFromContextObject(worldContext, EGetWorldErrorMode::ReturnNull);
	const AQPWorldSettings* const settings = world ? Cast<AQPWorldSettings>(world->GetWorldSettings()) : nullptr;
	return settings ? settings->GetTimeOfDaySubsystem() : nullptr;
}
