#pragma once

#include "Creatures/QPCreatureState.h"
#include "Engine/TimerHandle.h"
#include "GameFramework/Controller.h"
#include "QPCreatureController.generated.h"

class AQPCreature;
class UDamageType;

/**
 * Controls one creature. Server only.
 *
 * Stores the state of the creature and the targets that it has noticed. Each target has an aggro value, which defines how strongly it
 * attracts the creature. The creature notices players who come near, and fights players who hurt it, unless the player's hostility setting
 * prevents this.
 */
UCLASS()
class VARNHOLT_API AQPCreatureController : public AController
{
	GENERATED_BODY()
public:
	AQPCreature* GetControlledCreature() const;

	/** An aggro of 0 removes the target. */
	void SetAggro(AActor* target, float aggro);
	/** Null if the creature has not noticed the target. */
	const float* FindAggro(const AActor* target) const { return mAggroTargets.Find(const_cast<AActor*>(target)); }

	ECreatureState GetCreatureState() const { return mCreatureState; }
	void SetCreatureState(ECreatureState state);
	/** Passes the old and the new state. */
	TMulticastDelegate<void(AQPCreatureController*, ECreatureState, ECreatureState)> mOnCreatureStateChanged;

protected:
	void OnPossess(APawn* pawn) override;
	void OnUnPossess() override;
	UFUNCTION()
	void OnHurt(
		AActor* damagedActor, float damage, const UDamageType* damageType, AController* instigatedBy, AActor* damageCauser);

private:
	void Think();
	bool CanMind(const AActor* target) const;
	bool IsStunned() const;
	void ForgetAll(TFunctionRef<bool(const AActor*)> isMeant);

	UPROPERTY()
	TMap<TObjectPtr<AActor>, float> mAggroTargets;
	ECreatureState mCreatureState = ECreatureState::CS_Default;
	FTimerHandle mThinkTimer;
	/** World time in seconds until which the creature is stunned and notices no targets. */
	double mStunnedUntil = 0.;
};
