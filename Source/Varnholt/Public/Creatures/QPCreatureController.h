#pragma once

#include "Creatures/QPCreatureState.h"
#include "Engine/TimerHandle.h"
#include "GameFramework/Controller.h"
#include "QPCreatureController.generated.h"

class AQPCreature;
class UDamageType;

/**
 * Remembers for a creature whom it is after and how much, and what it does about it. Server only.
 *
 * It minds players who come near and fights those who hurt it, as far as each of them allows creatures to.
 */
UCLASS()
class VARNHOLT_API AQPCreatureController : public AController
{
	GENERATED_BODY()
public:
	AQPCreature* GetControlledCreature() const;

	/** Players hear of it. Whoever gets none is forgotten. */
	void SetAggro(AActor* target, float aggro);
	/** Null for those whom it does not mind. */
	const float* FindAggro(const AActor* target) const { return mAggroTargets.Find(const_cast<AActor*>(target)); }

	ECreatureState GetCreatureState() const { return mCreatureState; }
	void SetCreatureState(ECreatureState state);
	/** With the state before, and the new one. */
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
	/** Until then it minds nobody. */
	double mStunnedUntil = 0.;
};
