#include "Progression/QPResearchManager.h"

#include "Framework/QPGameState.h"

AQPResearchManager* AQPResearchManager::Get(const UWorld* world)
{
	const AQPGameState* const state = AQPGameState::Find(world);
	return state ? state->GetResearchManager() : nullptr;
}

AQPResearchManager* AQPResearchManager::Get(const UObject* worldContext)
{
	const AQPGameState* const state = AQPGameState::Find(worldContext);
	return state ? state->GetResearchManager() : nullptr;
}
