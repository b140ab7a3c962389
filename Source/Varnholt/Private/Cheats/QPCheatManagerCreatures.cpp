#include "Character/QPCharacterPlayer.h"
#include "Cheats/QPCheatManager.h"
#include "Components/CapsuleComponent.h"
#include "Creatures/QPCreature.h"
#include "Creatures/QPCreatureSubsystem.h"
#include "Engine/World.h"
#include "Equipment/QPHealthComponent.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "VarnholtLog.h"

void UQPCheatManager::Creature_SpawnNew(TSubclassOf<AQPCreature> creatureClass, int32 numToSpawn)
{
	if (creatureClass && numToSpawn >= 1)
	{
		Server_Creature_SpawnNew(creatureClass, numToSpawn);
	}
}

void UQPCheatManager::Server_Creature_SpawnNew_Implementation(TSubclassOf<AQPCreature> creatureClass, int32 numToSpawn)
{
	if (creatureClass && AQPCreatureSubsystem::Get(GetWorld()))
	{
		const double radius = creatureClass.GetDefaultObject()->GetCapsuleComponent()->GetScaledCapsuleRadius();
		SpawnAround(creatureClass, numToSpawn, radius, [](FVector&) {});
	}
}

static void KillCreatures(const UWorld* world, TFunctionRef<bool(const AQPCreature&)> isMeant)
{
	const AQPCreatureSubsystem* const creatures = AQPCreatureSubsystem::Get(world);
	// Copied, because killed creatures are removed from the list.
	const TArray<TObjectPtr<AQPCreature>> all = creatures ? creatures->mAllCreatures : TArray<TObjectPtr<AQPCreature>>();
	for (AQPCreature* const creature : all)
	{
		if (IsValid(creature) && creature->IsAliveAndWell() && isMeant(*creature))
		{
			creature->GetHealthComponent()->Kill();
		}
	}
}

void UQPCheatManager::Server_Creature_KillAllCreatures_Implementation()
{
	KillCreatures(GetWorld(), [](const AQPCreature&) { return true; });
}

void UQPCheatManager::Creature_KillAllCreaturesInRadius(float radius)
{
	if (radius > 0.f)
	{
		Server_Creature_KillAllCreaturesInRadius(radius);
	}
}

void UQPCheatManager::Server_Creature_KillAllCreaturesInRadius_Implementation(float radius)
{
	if (const AQPCharacterPlayer* const body = GetBody())
	{
		const FVector place = body->GetActorLocation();
		KillCreatures(GetWorld(), [place, radius](const AQPCreature& creature)
			{ return FVector::Dist2D(creature.GetActorLocation(), place) <= radius; });
	}
}

void UQPCheatManager::Server_Creature_ForceSpawnCreatures_Implementation()
{
	if (AQPCreatureSubsystem* const creatures = AQPCreatureSubsystem::Get(GetWorld()))
	{
		creatures->ForceTriggerSpawnersInRange();
	}
}

void UQPCheatManager::Server_Creature_AddCreatureOverride_Implementation(
	TSubclassOf<AQPCreature> creatureClassToReplace, TSubclassOf<AQPCreature> creatureClassOverride)
{
	if (AQPCreatureSubsystem* const creatures = AQPCreatureSubsystem::Get(GetWorld()))
	{
		creatures->AddCreatureClassOverride(creatureClassToReplace, creatureClassOverride, ECreatureReplaceAction::DESTROY);
	}
}

void UQPCheatManager::Server_Creature_SetArachnidCreaturesDisabled_Implementation(bool disabled)
{
	if (AQPCreatureSubsystem* const creatures = AQPCreatureSubsystem::Get(GetWorld()))
	{
		creatures->SetArachnidCreaturesDisabled(disabled, ECreatureReplaceAction::DESTROY);
	}
}

void UQPCheatManager::Server_Creature_CanAttackEachother_Implementation(bool canAttack)
{
	if (AQPCreatureSubsystem* const creatures = AQPCreatureSubsystem::Get(GetWorld()))
	{
		creatures->mCreaturesCanAttackEachother = canAttack;
	}
}

void UQPCheatManager::Creature_SetStressEnabled(bool enable)
{
	if (AQPCreatureSubsystem* const creatures = AQPCreatureSubsystem::Get(GetWorld()))
	{
		creatures->SetCreatureStressEnabled(enable);
	}
}

void UQPCheatManager::SetCreatureHostility(EPlayerHostilityMode hostility)
{
	if (AQPPlayerState* const player = GetOuterAPlayerController()->GetPlayerState<AQPPlayerState>())
	{
		player->SetCreatureHostility(hostility);
	}
}
