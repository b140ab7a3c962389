#include "Creatures/QPCreature.h"

#include "Components/SkeletalMeshComponent.h"
#include "Creatures/QPCreatureController.h"
#include "Creatures/QPCreatureSubsystem.h"
#include "Progression/QPStatisticsSubsystem.h"
#include "Settings/QPGameUserSettings.h"

AQPCreature::AQPCreature(const FObjectInitializer& initializer) : Super(initializer)
{
	AIControllerClass = AQPCreatureController::StaticClass();
	AutoPossessAI = EAutoPossessAI::PlacedInWorldOrSpawned;
}

void AQPCreature::BeginPlay()
{
	Super::BeginPlay();
	if (UQPGameUserSettings* const settings = mIsArachnid ? UQPGameUserSettings::GetQPGameUserSettings() : nullptr)
	{
		settings->OnArachnophobiaModeChangedDelegate.AddUniqueDynamic(this, &AQPCreature::OnArachnophobiaModeChanged);
		if (settings->GetBoolOptionValue(TEXT("QP.ArachnophobiaMode")))
		{
			OnArachnophobiaModeChanged(true);
		}
	}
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

void AQPCreature::OnArachnophobiaModeChanged(bool isArachnophobiaMode)
{
	GetMesh()->SetHiddenInGame(isArachnophobiaMode, true);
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
