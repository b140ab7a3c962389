#pragma once

#include "Engine/HitResult.h"
#include "Equipment/Weapons/QPAmmoType.h"
#include "QPAmmoTypeInstantHit.generated.h"

/** Ammunition that immediately hits the first object at which the weapon points, without a projectile. */
UCLASS()
class VARNHOLT_API UQPAmmoTypeInstantHit : public UQPAmmoType
{
	GENERATED_BODY()
public:
	void FireAmmunition_Implementation() override;

	UFUNCTION(BlueprintNativeEvent)
	void PlayEffects(const FHitResult& hitResult);
	virtual void PlayEffects_Implementation(const FHitResult& hitResult) { SpawnImpactEffects(hitResult); }
	UFUNCTION(BlueprintNativeEvent)
	float GetTotalHitDamageAmount(const FHitResult& hitResult, const UQPDamageType* damageType) const;
	virtual float GetTotalHitDamageAmount_Implementation(const FHitResult& hitResult, const UQPDamageType* damageType) const;
	UFUNCTION(BlueprintNativeEvent)
	void ProcessHit(const FHitResult& hitResult);
	virtual void ProcessHit_Implementation(const FHitResult& hitResult);

protected:
	UFUNCTION(NetMulticast, Unreliable)
	void NetMulticast_PlayEffects(const FHitResult& hitResult);
	void CalcWeaponFire(const FVector& start, const FVector& end, FHitResult& out_hitResult) const;
	float GetHitDamage(const FHitResult& hit, const UQPDamageType& damageType) const override;

	/** True to show the muzzle flash with each shot. Otherwise a Blueprint has to show it. */
	UPROPERTY(EditDefaultsOnly)
	bool mPlayFireEffects = true;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPNoise> mHitNoise;
};

/** A laser beam. Its damage increases while it fires. */
UCLASS()
class VARNHOLT_API UQPAmmoTypeLaser : public UQPAmmoTypeInstantHit
{
	GENERATED_BODY()
public:
	UQPAmmoTypeLaser() { mPlayFireEffects = false; }
	float GetTotalHitDamageAmount_Implementation(const FHitResult& hitResult, const UQPDamageType* damageType) const override;

private:
	/**
	 * Additional damage at the weapon's maximum dispersion, as a fraction of the normal damage. The dispersion grows while the laser fires.
	 */
	UPROPERTY(EditDefaultsOnly)
	float mBonusChargeDamagePercentage = 0.f;
};
