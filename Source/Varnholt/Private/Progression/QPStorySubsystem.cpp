#include "Progression/QPStorySubsystem.h"

#include "Framework/QPGameState.h"

AQPStorySubsystem* AQPStorySubsystem::Get(const UWorld* world)
{
	const AQPGameState* const state = AQPGameState::Find(world);
	return state ? state->GetStorySubsystem() : nullptr;
}

AQPStorySubsystem* AQPStorySubsystem::Get(const UObject* worldContext)
{
	const AQPGameState* const state = AQPGameState::Find(worldContext);
	return state ? state->GetStorySubsystem() : nullptr;
}
