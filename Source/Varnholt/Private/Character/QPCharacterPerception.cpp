#include "Character/QPCharacterPlayer.h"
#include "Creatures/QPCreature.h"
#include "Creatures/QPCreatureController.h"
#include "VarnholtLog.h"

// Actors that have noticed the player. The server keeps the list. The player's computer uses it for display and music.

static AQPCreatureController* GetCreatureController(const AActor* actor)
{
	const AQPCreature* const creature = IsValid(actor) ? Cast<AQPCreature>(actor) : nullptr;
	return creature ? Cast<AQPCreatureController>(creature->GetController()) : nullptr;
}

const FQPActorPlayerPerceptionInfo* AQPCharacterPlayer::GetPerceptionInfoForActor(const AActor* actor) const
{
	return mActorPerceptionInfo.FindByPredicate(
		[actor](const FQPActorPlayerPerceptionInfo& info) { return info.Actor == actor; });
}

void AQPCharacterPlayer::RegisterPerceivingActor(AActor* actor)
{
	if (!HasAuthority() || !IsValid(actor) || GetPerceptionInfoForActor(actor))
	{
		return;
	}
	if (actor == this)
	{
		UE_LOG(LogGame, Error, TEXT("\"%s\": Player is trying to register itself as a perceiving actor."), *GetName());
		return;
	}
	FQPActorPlayerPerceptionInfo info;
	info.Actor = actor;
	if (!UpdateActorPerceptionInfo(info))
	{
		UE_LOG(LogGame, Error,
			TEXT("\"%s\": Actor perception info was added for actor \"%s\", but immediately wants to be removed according to the "
				 "update function."),
			*GetName(), *actor->GetName());
	}
	mActorPerceptionInfo.Add(info);
	mOnActorPerceptionInfoAdded.Broadcast(info);
	if (AQPCreatureController* const controller = GetCreatureController(actor))
	{
		controller->mOnCreatureStateChanged.AddUObject(this, &AQPCharacterPlayer::OnPerceivingCreatureStateChange);
	}
}

void AQPCharacterPlayer::UnregisterPerceivingActor(AActor* actor)
{
	if (!HasAuthority())
	{
		UE_LOG(LogGame, Warning, TEXT("AQPCharacterPlayer::UnregisterPerceivingActor should only be called on server."));
	}
	else if (const FQPActorPlayerPerceptionInfo* const info = GetPerceptionInfoForActor(actor))
	{
		const FQPActorPlayerPerceptionInfo removed = *info;
		mActorPerceptionInfo.RemoveAt(int32(info - mActorPerceptionInfo.GetData()));
		RemoveActorPerceptionInfo(removed);
	}
}

/** Updates info.AggroLevel. Returns false if the actor no longer perceives the player. */
bool AQPCharacterPlayer::UpdateActorPerceptionInfo(FQPActorPlayerPerceptionInfo& info) const
{
	const AQPCreature* const creature = Cast<AQPCreature>(info.Actor.Get());
	if (!IsValid(info.Actor.Get()) || (creature && !creature->IsAliveAndWell()))
	{
		return false;
	}
	const AQPCreatureController* const controller = GetCreatureController(creature);
	if (!controller)
	{
		return true;
	}
	const float* const aggro = controller->FindAggro(this);
	info.AggroLevel = aggro ? *aggro : 0.f;
	return aggro != nullptr;
}

void AQPCharacterPlayer::RemoveActorPerceptionInfo(const FQPActorPlayerPerceptionInfo& info)
{
	mOnActorPerceptionInfoRemoved.Broadcast(info);
	if (AQPCreatureController* const controller = GetCreatureController(info.Actor))
	{
		controller->mOnCreatureStateChanged.RemoveAll(this);
	}
}

void AQPCharacterPlayer::TickPerception()
{
	if (!HasAuthority() || (mActorPerceptionInfo.IsEmpty() && mIncomingAttackers == 0))
	{
		return;
	}
	TArray<FQPActorPlayerPerceptionInfo> removed;
	int32 numAttackers = 0;
	for (int32 index = 0; index < mActorPerceptionInfo.Num();)
	{
		FQPActorPlayerPerceptionInfo& info = mActorPerceptionInfo[index];
		if (!UpdateActorPerceptionInfo(info))
		{
			removed.Add(info);
			mActorPerceptionInfo.RemoveAt(index);
			continue;
		}
		const AQPCreatureController* const controller = GetCreatureController(info.Actor);
		numAttackers += controller && controller->GetCreatureState() == ECreatureState::CS_Fight ? 1 : 0;
		++index;
	}
	mIncomingAttackers = numAttackers;
	for (const FQPActorPlayerPerceptionInfo& info : removed)
	{
		RemoveActorPerceptionInfo(info);
	}
}

void AQPCharacterPlayer::OnRep_ActorPerceptionInfo(const TArray<FQPActorPlayerPerceptionInfo>& previous)
{
	const auto contains = [](const TArray<FQPActorPlayerPerceptionInfo>& list, const AActor* actor)
	{ return list.ContainsByPredicate([actor](const FQPActorPlayerPerceptionInfo& info) { return info.Actor == actor; }); };
	for (const FQPActorPlayerPerceptionInfo& info : previous)
	{
		// The actor is null if it was never replicated to this client. Such an actor was not reported as added either.
		if (info.Actor && !contains(mActorPerceptionInfo, info.Actor))
		{
			mOnActorPerceptionInfoRemoved.Broadcast(info);
		}
	}
	for (const FQPActorPlayerPerceptionInfo& info : mActorPerceptionInfo)
	{
		if (IsValid(info.Actor.Get()) && !contains(previous, info.Actor))
		{
			mOnActorPerceptionInfoAdded.Broadcast(info);
		}
	}
}

void AQPCharacterPlayer::OnPerceivingCreatureStateChange(
	AQPCreatureController* controller, ECreatureState oldState, ECreatureState newState)
{
	AQPCreature* const creature = controller->GetControlledCreature();
	if (!creature)
	{
		return;
	}
	if (!IsLocallyControlled())
	{
		TellOfCreatureState(creature, newState);
	}
	Client_OnPerceivingCreatureStateChange(creature, newState);
}

void AQPCharacterPlayer::Client_OnPerceivingCreatureStateChange_Implementation(AQPCreature* creature, ECreatureState state)
{
	TellOfCreatureState(creature, state);
}

void AQPCharacterPlayer::TellOfCreatureState(const AQPCreature* creature, ECreatureState state)
{
	if (const FQPActorPlayerPerceptionInfo* const info = creature ? GetPerceptionInfoForActor(creature) : nullptr)
	{
		mOnCreaturePerceptionStateChanged.Broadcast(*info, state);
	}
}
