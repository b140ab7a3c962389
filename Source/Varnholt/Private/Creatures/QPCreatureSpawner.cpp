#include "Creatures/QPCreatureSpawner.h"

#include "Buildables/QPBuildableSubsystem.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/SceneComponent.h"
#include "Creatures/QPCreature.h"
#include "Creatures/QPCreatureSubsystem.h"
#include "Engine/World.h"
#include "Environment/QPProximitySubsystem.h"
#include "Environment/QPScannableSubsystem.h"
#include "Environment/QPTimeOfDaySubsystem.h"
#include "Equipment/QPHealthComponent.h"
#include "GameFramework/PlayerController.h"
#include "TimerManager.h"

AQPCreatureSpawner::AQPCreatureSpawner()
{
	SetRootComponent(CreateDefaultSubobject<USceneComponent>(TEXT("RootComponent")));
}

void AQPCreatureSpawner::BeginPlay()
{
	constexpr float SecondsBetweenUpdates = 2.f;
	Super::BeginPlay();
	// Only the server spawns creatures. Clients also have this object, because it is a part of the map.
	if (!GetWorld()->IsServer())
	{
		return;
	}
	mSpawnData.SetNum(FMath::Max(mNumberOfCreatures, 0));
	for (const FSpawnData& known : mSpawnData)
	{
		if (IsValid(known.Creature.Get()))
		{
			known.Creature->GetHealthComponent()->DeathDelegate.AddUniqueDynamic(this, &AQPCreatureSpawner::OnCreatureDied);
		}
	}
	GetWorldTimerManager().SetTimer(mUpdateTimer, this, &AQPCreatureSpawner::Update, SecondsBetweenUpdates, true, 0.1f);
	TellScanners();
}

void AQPCreatureSpawner::EndPlay(const EEndPlayReason::Type reason)
{
	AQPScannableSubsystem* const scannable = AQPScannableSubsystem::Get(this);
	if (scannable && GetWorld()->IsServer())
	{
		scannable->SetIsCreatureSpawnerScannable(this, false);
	}
	Super::EndPlay(reason);
}

void AQPCreatureSpawner::TellScanners()
{
	if (AQPScannableSubsystem* const scannable = AQPScannableSubsystem::Get(this))
	{
		scannable->SetIsCreatureSpawnerScannable(
			this, mSpawnData.ContainsByPredicate([](const FSpawnData& creature) { return !creature.WasKilled; }));
	}
}

TSubclassOf<AQPCreature> AQPCreatureSpawner::GetCreatureToSpawn() const
{
	const AQPCreatureSubsystem* const creatures = AQPCreatureSubsystem::Get(GetWorld());
	const bool isUnwanted = creatures && creatures->AreArachnidCreaturesDisabled() && mCreatureClass &&
							mCreatureClass.GetDefaultObject()->IsArachnid();
	const TSubclassOf<AQPCreature> wanted = isUnwanted ? mArachnidAlternativeClass : mCreatureClass;
	return creatures ? creatures->GetReplacement(wanted) : wanted;
}

bool AQPCreatureSpawner::IsPlayerWithin(double distance) const
{
	for (FConstPlayerControllerIterator it = GetWorld()->GetPlayerControllerIterator(); it; ++it)
	{
		const APawn* const pawn = it->Get()->GetPawn();
		if (pawn && GetDistanceTo(pawn) < distance)
		{
			return true;
		}
	}
	return false;
}

bool AQPCreatureSpawner::IsNearBase() const
{
	const AQPProximitySubsystem* const proximity = AQPProximitySubsystem::GetProximitySubsystem(this);
	const AQPBuildableSubsystem* const buildings = AQPBuildableSubsystem::Get(this);
	return proximity && buildings &&
		   proximity->IsNearBase(GetActorLocation(), buildings->GetDistanceConsideredClose(),
			   buildings->GetNumFactoriesNeededForCloseCheck(), false);
}

void AQPCreatureSpawner::Update()
{
	// Creatures disappear at a larger distance, so that they do not flicker near the limit.
	constexpr double FarAway = 1.2;
	const bool isNear = IsPlayerWithin(mActivationDistance);
	const bool isFar = !isNear && !IsPlayerWithin(FarAway * mActivationDistance);
	const AQPTimeOfDaySubsystem* const time = AQPTimeOfDaySubsystem::Get(GetWorld());
	for (FSpawnData& known : mSpawnData)
	{
		if (IsValid(known.Creature.Get()))
		{
			if (isFar && known.Creature->IsAliveAndWell())
			{
				known.Creature->Destroy();
				known.Creature = nullptr;
			}
			continue;
		}
		if (known.WasKilled && time && mRespawnTimeInDays > 0 &&
			time->GetPassedDays() - known.KilledOnDayNr >= mRespawnTimeInDays && !IsNearBase())
		{
			known.WasKilled = false;
			TellScanners();
		}
		if (isNear && !known.WasKilled)
		{
			Spawn(known);
		}
	}
}

void AQPCreatureSpawner::SpawnNow()
{
	if (!GetWorld()->IsServer() || !IsPlayerWithin(mActivationDistance))
	{
		return;
	}
	for (FSpawnData& known : mSpawnData)
	{
		if (!IsValid(known.Creature.Get()) || !known.Creature->IsAliveAndWell())
		{
			Spawn(known);
		}
	}
}

void AQPCreatureSpawner::Spawn(FSpawnData& creature)
{
	const FVector place = GetActorLocation() + FMath::VRand().GetSafeNormal2D() * FMath::FRandRange(0.f, mSpawnRadius);
	FActorSpawnParameters parameters;
	parameters.SpawnCollisionHandlingOverride = ESpawnActorCollisionHandlingMethod::AdjustIfPossibleButAlwaysSpawn;
	creature.WasKilled = false;
	TellScanners();
	creature.Creature = GetWorld()->SpawnActor<AQPCreature>(
		GetCreatureToSpawn().Get(), place, FRotator(0, FMath::FRandRange(0., 360.), 0), parameters);
	if (creature.Creature)
	{
		creature.Creature->GetHealthComponent()->DeathDelegate.AddUniqueDynamic(this, &AQPCreatureSpawner::OnCreatureDied);
	}
}

void AQPCreatureSpawner::OnCreatureDied(AActor* deadActor)
{
	const AQPTimeOfDaySubsystem* const time = AQPTimeOfDaySubsystem::Get(GetWorld());
	for (FSpawnData& known : mSpawnData)
	{
		if (known.Creature == deadActor)
		{
			known.WasKilled = true;
			++known.NumTimesKilled;
			known.KilledOnDayNr = time ? time->GetPassedDays() : 0;
		}
	}
	TellScanners();
}
