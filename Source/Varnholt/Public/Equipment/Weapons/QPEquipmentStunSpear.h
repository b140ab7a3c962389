#pragma once

#include "Engine/HitResult.h"
#include "Equipment/QPEquipment.h"
#include "QPEquipmentStunSpear.generated.h"

class UQPDamageType;
class UQPNoise;

/**
 * Melee weapon. A second swing can follow the first one at the right moment. After that, there is a cooldown.
 *
 * The player's computer finds out what each attack hits. The server counts the swings and attacks itself, and only damages what its own
 * copy of the player could reach.
 */
UCLASS()
class VARNHOLT_API AQPEquipmentStunSpear : public AQPEquipment
{
	GENERATED_BODY()
public:
	AQPEquipmentStunSpear();

	/** Called on the player's computer. */
	UFUNCTION(BlueprintCallable)
	void Local_SwingWeapon();
	/** Finds what the swing hits, and reports it to the server. Called by the animation on the player's computer. */
	UFUNCTION(BlueprintCallable)
	void Local_Attack();

	UFUNCTION(BlueprintImplementableEvent)
	void PlayStunEffects(bool secondSwing);
	UFUNCTION(BlueprintImplementableEvent)
	void PlayHitEffects(const TArray<FHitResult>& hitResults);

protected:
	void HandleDefaultEquipmentActionEvent(EDefaultEquipmentAction action, EDefaultEquipmentActionEvent actionEvent) override;

	UFUNCTION(Server, Reliable)
	void Server_ProcessPlayerSwing(bool secondSwing);
	UFUNCTION(Server, Reliable)
	void Server_ProcessAttack(const TArray<FHitResult>& hitResults);
	UFUNCTION(NetMulticast, Unreliable)
	void Multicast_PlaySwingEffects(bool secondSwing);
	UFUNCTION(NetMulticast, Unreliable)
	void Multicast_PlayHitEffects(const TArray<FHitResult>& hitResults);

private:
	void PlayHitEffectsInternal(const TArray<FHitResult>& hitResults);
	bool CouldReach(const FHitResult& hit, const FVector& from) const;

	UPROPERTY(EditDefaultsOnly, Instanced)
	TArray<TObjectPtr<UQPDamageType>> mDamageTypes;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPNoise> mAttackNoise;
	/** Earliest time for the second swing, in seconds after the first swing. */
	UPROPERTY(EditDefaultsOnly)
	float mSecondSwingMinDelay = 0.3f;
	/** Latest time for the second swing, in seconds after the first swing. */
	UPROPERTY(EditDefaultsOnly)
	float mSecondSwingMaxDelay = 0.7f;
	UPROPERTY(EditDefaultsOnly)
	float mSecondSwingUseCoolDown = 0.7f;
	UPROPERTY(EditDefaultsOnly)
	float mAttackDistance = 100.f;
	UPROPERTY(EditDefaultsOnly)
	float mAttackSweepRadius = 10.f;

	// Not replicated: the player's computer and the server have their own values

	double mFirstSwingTime = -1000.;
	double mSecondSwingTime = -1000.;
	int32 mAttacksLeft = 0;
};
