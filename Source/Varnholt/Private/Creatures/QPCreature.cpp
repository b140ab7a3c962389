#include "Creatures/QPCreature.h"

#include "Creatures/QPCreatureController.h"
#include "Creatures/QPCreatureSubsystem.h"
#include "Progression/QPStatisticsSubsystem.h"

AQPCreature::AQPCreature(const FObjectInitializer& initializer) : Super(initializer)
{
	AIControllerClass = AQPCreatureController::StaticClass();
	AutoPossessAI = EAutoPossessAI::PlacedInWorldOrSpawned;
}

void AQPCreature::BeginPlay()
{
	Super::BeginPlay();
	AQPCreatureSubsystem* const creatures = HasAuthority() ? AQPCreatureSubsystem::Get(GetWorld()) : nullptr;
	if (!creatures)
	{
		return;
	}
	creatures->mAllCreatures.Add(this);
	if (!IsAliveAndWell() || (mIsArachnid && creatures->AreArachnidCreaturesDisabled()))
	{
		Destroy();
	}
}

void AQPCreature::EndPlay(const EEndPlayReason::Type reason)
{
	if (AQPCreatureSubsystem* const creatures = HasAuthority() ? AQPCreatureSubsystem::Get(GetWorld()) : nullptr)
	{
		creatures->mAllCreatures.Remove(this);
	}
	Super::EndPlay(reason);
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
