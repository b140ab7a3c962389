#include "Progression/QPResourceSinkSubsystem.h"

#include "Framework/QPGameState.h"

AQPResourceSinkSubsystem* AQPResourceSinkSubsystem::Get(const UWorld* world)
{
	const AQPGameState* const state = AQPGameState::Find(world);
	return state ? state->GetResourceSinkSubsystem() : nullptr;
}

AQPResourceSinkSubsystem* AQPResourceSinkSubsystem::Get(const UObject* worldContext)
{
	const AQPGameState* const state = AQPGameState::Find(worldContext);
	return state ? state->GetResourceSinkSubsystem() : nullptr;
}
