#include "Creatures/QPCreatureSubsystem.h"

#include "Creatures/QPCreature.h"
#include "EngineUtils.h"
#include "Equipment/QPHealthComponent.h"
#include "Framework/QPGameState.h"

AQPCreatureSubsystem* AQPCreatureSubsystem::Get(const UWorld* world)
{
	const AQPGameState* const state = AQPGameState::Find(world);
	return state ? state->GetCreatureSubsystem() : nullptr;
}

void AQPCreatureSubsystem::SetArachnidCreaturesDisabled(bool disabled, ECreatureReplaceAction action)
{
	if (!HasAuthority() || Exchange(mAreArachnidCreaturesDisabled, disabled) == disabled || !disabled)
	{
		return;
	}
	for (AQPCreature* const creature : TActorRange<AQPCreature>(GetWorld()))
	{
		if (!creature->IsArachnid())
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
