#include "Creatures/QPCreature.h"

#include "Progression/QPStatisticsSubsystem.h"

void AQPCreature::Died(AActor* thisActor)
{
	Super::Died(thisActor);
	AQPStatisticsSubsystem* const statistics = AQPStatisticsSubsystem::Get(GetWorld());
	if (statistics && HasAuthority())
	{
		statistics->Stat_CreatureKilled(GetClass(), 1);
	}
}
