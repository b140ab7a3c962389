#include "Creatures/QPCreature.h"

#include "Creatures/QPCreatureSubsystem.h"
#include "Progression/QPStatisticsSubsystem.h"

void AQPCreature::BeginPlay()
{
	Super::BeginPlay();
	const AQPCreatureSubsystem* const creatures = AQPCreatureSubsystem::Get(GetWorld());
	if (mIsArachnid && HasAuthority() && creatures && creatures->AreArachnidCreaturesDisabled())
	{
		Destroy();
	}
}

void AQPCreature::Died(AActor* thisActor)
{
	Super::Died(thisActor);
	AQPStatisticsSubsystem* const statistics = AQPStatisticsSubsystem::Get(GetWorld());
	if (statistics && HasAuthority())
	{
		statistics->Stat_CreatureKilled(GetClass(), 1);
	}
}
