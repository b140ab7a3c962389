#include "Environment/QPTimeOfDaySubsystem.h"

#include "Engine/Engine.h"
#include "Engine/World.h"
#include "Framework/QPWorldSettings.h"
#include "Net/Replication.h"

AQPTimeOfDaySubsystem* AQPTimeOfDaySubsystem::Get(const UObject* worldContext)
{
	const UWorld* const world = GEngine->GetWorldFromContextObject(worldContext, EGetWorldErrorMode::ReturnNull);
	const AQPWorldSettings* const settings = world ? Cast<AQPWorldSettings>(world->GetWorldSettings()) : nullptr;
	return settings ? settings->GetTimeOfDaySubsystem() : nullptr;
}

void AQPTimeOfDaySubsystem::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPTimeOfDaySubsystem, mNumberOfDaysSinceLastDeath);
}

void AQPTimeOfDaySubsystem::SetNumberOfDaysSinceLastDeath(int32 days)
{
	if (HasAuthority())
	{
		mNumberOfDaysSinceLastDeath = days;
		mOnNumberOfDaysSinceLastDeathChanged.Broadcast(days);
		ForceNetUpdate();
	}
}
