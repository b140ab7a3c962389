#include "Environment/QPTimeOfDaySubsystem.h"

#include "Framework/QPWorldSettings.h"
#include "Net/Replication.h"

AQPTimeOfDaySubsystem* AQPTimeOfDaySubsystem::Get(const UObject* worldContext)
{
	const AQPWorldSettings* const settings = AQPWorldSettings::Get(worldContext);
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
