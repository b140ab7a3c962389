#include "Creatures/QPCreatureController.h"

#include "Character/QPCharacterPlayer.h"
#include "Creatures/QPCreature.h"
#include "Creatures/QPCreatureSubsystem.h"
#include "Engine/World.h"
#include "Equipment/QPDamageType.h"
#include "Equipment/QPHealthComponent.h"
#include "GameFramework/PlayerController.h"
#include "Player/QPPlayerState.h"
#include "TimerManager.h"

AQPCreature* AQPCreatureController::GetControlledCreature() const
{
	return GetPawn<AQPCreature>();
}

void AQPCreatureController::OnPossess(APawn* pawn)
{
	constexpr float SecondsBetweenThoughts = 0.5f;
	Super::OnPossess(pawn);
	if (const AQPCreature* const creature = GetControlledCreature())
	{
		creature->GetHealthComponent()->OnTakeAnyDamageDelegate.AddUniqueDynamic(this, &AQPCreatureController::OnHurt);
		GetWorldTimerManager().SetTimer(mThinkTimer, this, &AQPCreatureController::Think, SecondsBetweenThoughts, true);
	}
}

void AQPCreatureController::OnUnPossess()
{
	GetWorldTimerManager().ClearTimer(mThinkTimer);
	if (const AQPCreature* const creature = GetControlledCreature())
	{
		creature->GetHealthComponent()->OnTakeAnyDamageDelegate.RemoveAll(this);
	}
	Super::OnUnPossess();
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

static EPlayerHostilityMode GetHostility(const AQPCharacterPlayer& player)
{
	if (!player.IsPossessed())
	{
		// Creatures do not hunt characters whose player has left the game.
		return EPlayerHostilityMode::PHM_Passive;
	}
	const AQPPlayerState* const state = player.GetControllingPlayerState();
	return state ? state->GetCreatureHostility() : EPlayerHostilityMode::PHM_Default;
}

bool AQPCreatureController::CanMind(const AActor* target) const
{
	constexpr double FarthestMinded = 6000;
	const AQPCharacterBase* const character = IsValid(target) ? Cast<AQPCharacterBase>(target) : nullptr;
	if (!character || !character->IsAliveAndWell() || GetPawn()->GetDistanceTo(character) > FarthestMinded)
	{
		return false;
	}
	const AQPCharacterPlayer* const player = Cast<AQPCharacterPlayer>(character);
	const AQPCreatureSubsystem* const creatures = AQPCreatureSubsystem::Get(GetWorld());
	return player ? GetHostility(*player) != EPlayerHostilityMode::PHM_Passive
				  : creatures && creatures->mCreaturesCanAttackEachother;
}

void AQPCreatureController::OnHurt(
	AActor* damagedActor, float damage, const UDamageType* damageType, AController* instigatedBy, AActor* damageCauser)
{
	const UQPDamageType* const type = Cast<UQPDamageType>(damageType);
	if (type && type->mAlwaysCauseStun)
	{
		constexpr double StunTime = 3;
		mStunnedUntil = GetWorld()->GetTimeSeconds() + StunTime;
		ForgetAll([](const AActor*) { return true; });
		SetCreatureState(ECreatureState::CS_Default);
	}
	if (IsStunned())
	{
		return;
	}
	APawn* const pawn = instigatedBy ? instigatedBy->GetPawn() : nullptr;
	AQPCharacterPlayer* const player = AQPCharacterPlayer::FindBody(pawn);
	AActor* const attacker = player ? player : static_cast<AActor*>(pawn);
	if (attacker != GetPawn() && CanMind(attacker))
	{
		const float* const aggro = FindAggro(attacker);
		SetAggro(attacker, (aggro ? *aggro : 0.f) + damage);
		SetCreatureState(ECreatureState::CS_Fight);
	}
}

bool AQPCreatureController::IsStunned() const
{
	return GetWorld()->GetTimeSeconds() < mStunnedUntil;
}

void AQPCreatureController::ForgetAll(TFunctionRef<bool(const AActor*)> isMeant)
{
	TArray<TObjectPtr<AActor>> minded;
	mAggroTargets.GetKeys(minded);
	for (AActor* const target : minded)
	{
		if (isMeant(target))
		{
			SetAggro(target, 0.f);
		}
	}
}

void AQPCreatureController::Think()
{
	const AQPCreature* const creature = GetControlledCreature();
	if (!creature || !creature->IsAliveAndWell() || IsStunned())
	{
		return;
	}
	ForgetAll([this](const AActor* target) { return !CanMind(target); });
	for (FConstPlayerControllerIterator it = GetWorld()->GetPlayerControllerIterator(); it; ++it)
	{
		AQPCharacterPlayer* const player = AQPCharacterPlayer::FindBody(it->Get()->GetPawn());
		if (player && !FindAggro(player) && creature->GetDistanceTo(player) < creature->GetAggroDistance() && CanMind(player) &&
			GetHostility(*player) == EPlayerHostilityMode::PHM_Default)
		{
			SetAggro(player, 1.f);
		}
	}
	if (mAggroTargets.IsEmpty())
	{
		SetCreatureState(ECreatureState::CS_Default);
	}
	else if (mCreatureState == ECreatureState::CS_Default)
	{
		SetCreatureState(ECreatureState::CS_Alert);
	}
}
