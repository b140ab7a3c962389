#include "Environment/QPEventSubsystem.h"

#include "Framework/QPGameState.h"
#include "Net/Replication.h"

AQPEventSubsystem* AQPEventSubsystem::Get(const UWorld* world)
{
	const AQPGameState* const state = AQPGameState::Find(world);
	return state ? state->GetEventSubsystem() : nullptr;
}

void AQPEventSubsystem::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPEventSubsystem, mCurrentEvents);
}
