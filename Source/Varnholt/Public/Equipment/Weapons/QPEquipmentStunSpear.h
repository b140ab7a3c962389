#pragma once

#include "Engine/HitResult.h"
#include "Equipment/QPEquipment.h"
#include "QPEquipmentStunSpear.generated.h"

class UQPDamageType;
class UQPNoise;

/**
 * Strikes what is near. A second swing may follow the first at the right moment, and then it has to rest.
 *
 * The player's machine looks for what each blow meets. The server counts the swings and blows for itself, and hurts only what its own
 * copy of the player could reach.
 */
UCLASS()
class VARNHOLT_API AQPEquipmentStunSpear : public AQPEquipment
{
	GENERATED_BODY()
public:
	AQPEquipmentStunSpear();

	/** On the player's own machine. */
	UFUNCTION(BlueprintCallable)
	void Local_SwingWeapon();
	/** The swing meets whatever is there: its animation calls it, on the player's own machine. */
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
	/** Seconds after the first swing. */
	UPROPERTY(EditDefaultsOnly)
	float mSecondSwingMinDelay = 0.3f;
	UPROPERTY(EditDefaultsOnly)
	float mSecondSwingMaxDelay = 0.7f;
	UPROPERTY(EditDefaultsOnly)
	float mSecondSwingUseCoolDown = 0.7f;
	UPROPERTY(EditDefaultsOnly)
	float mAttackDistance = 100.f;
	UPROPERTY(EditDefaultsOnly)
	float mAttackSweepRadius = 10.f;

	// The player's machine and the server each have their own.

	double mFirstSwingTime = -1000.;
	double mSecondSwingTime = -1000.;
	int32 mAttacksLeft = 0;
};
