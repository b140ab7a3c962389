#include "Creatures/QPCreatureController.h"

#include "Character/QPCharacterPlayer.h"
#include "Creatures/QPCreature.h"

AQPCreature* AQPCreatureController::GetControlledCreature() const
{
	return GetPawn<AQPCreature>();
}

void AQPCreatureController::SetAggro(AActor* target, float aggro)
{
	AQPCharacterPlayer* const player = Cast<AQPCharacterPlayer>(target);
	if (aggro > 0.f)
	{
		mAggroTargets.Add(target, aggro);
		if (player)
		{
			player->RegisterPerceivingActor(GetPawn());
		}
	}
	else if (mAggroTargets.Remove(target) > 0 && player)
	{
		player->UnregisterPerceivingActor(GetPawn());
	}
}

void AQPCreatureController::SetCreatureState(ECreatureState state)
{
	const ECreatureState before = Exchange(mCreatureState, state);
	if (before != state)
	{
		mOnCreatureStateChanged.Broadcast(this, before, state);
	}
}
