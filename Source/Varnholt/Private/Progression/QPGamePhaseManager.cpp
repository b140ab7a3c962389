#include "Progression/QPGamePhaseManager.h"

#include "Framework/QPGameState.h"
#include "Net/Replication.h"

AQPGamePhaseManager* AQPGamePhaseManager::Get(const UWorld* world)
{
	const AQPGameState* const state = AQPGameState::Find(world);
	return state ? state->GetGamePhaseManager() : nullptr;
}

AQPGamePhaseManager* AQPGamePhaseManager::Get(const UObject* worldContext)
{
	const AQPGameState* const state = AQPGameState::Find(worldContext);
	return state ? state->GetGamePhaseManager() : nullptr;
}

void AQPGamePhaseManager::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPGamePhaseManager, mCurrentGamePhase);
}
