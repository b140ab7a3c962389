#include "Creatures/QPCreatureSubsystem.h"

#include "Creatures/QPCreature.h"
#include "Creatures/QPCreatureSpawner.h"
#include "EngineUtils.h"
#include "Equipment/QPHealthComponent.h"
#include "Framework/QPGameState.h"

AQPCreatureSubsystem* AQPCreatureSubsystem::Get(const UWorld* world)
{
	const AQPGameState* const state = AQPGameState::Find(world);
	return state ? state->GetCreatureSubsystem() : nullptr;
}

void AQPCreatureSubsystem::Remove(TFunctionRef<bool(const AQPCreature&)> isMeant, ECreatureReplaceAction action) const
{
	for (AQPCreature* const creature : TActorRange<AQPCreature>(GetWorld()))
	{
		if (!isMeant(*creature))
		{
			continue;
		}
		if (action == ECreatureReplaceAction::KILL)
		{
			creature->GetHealthComponent()->Kill();
		}
		else if (action == ECreatureReplaceAction::DESTROY)
		{
			creature->Destroy();
		}
	}
}

void AQPCreatureSubsystem::SetArachnidCreaturesDisabled(bool disabled, ECreatureReplaceAction action)
{
	if (HasAuthority() && Exchange(mAreArachnidCreaturesDisabled, disabled) != disabled && disabled)
	{
		Remove([](const AQPCreature& creature) { return creature.IsArachnid(); }, action);
	}
}

void AQPCreatureSubsystem::AddCreatureClassOverride(
	TSubclassOf<AQPCreature> toReplace, TSubclassOf<AQPCreature> replacement, ECreatureReplaceAction action)
{
	if (HasAuthority() && toReplace && replacement)
	{
		mCreatureClassOverrides.Add(toReplace, replacement);
		Remove([toReplace](const AQPCreature& creature) { return creature.GetClass() == toReplace; }, action);
	}
}

TSubclassOf<AQPCreature> AQPCreatureSubsystem::GetReplacement(TSubclassOf<AQPCreature> creature) const
{
	const TSubclassOf<AQPCreature>* const replacement = mCreatureClassOverrides.Find(creature);
	return replacement ? *replacement : creature;
}

bool AQPCreatureSubsystem::IsProtectedCreature(TSubclassOf<AQPCreature> creature) const
{
	return creature && creature.GetDefaultObject()->IsProtected();
}

void AQPCreatureSubsystem::ForceTriggerSpawnersInRange()
{
	for (AQPCreatureSpawner* const spawner : TActorRange<AQPCreatureSpawner>(GetWorld()))
	{
		spawner->SpawnNow();
	}
}
