#pragma once

#include "Engine/HitResult.h"
#include "Equipment/Weapons/QPAmmoType.h"
#include "QPAmmoTypeInstantHit.generated.h"

/** Strikes what the weapon points at, at once. */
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

	/** Each shot shows the muzzle flash. Otherwise content does. */
	UPROPERTY(EditDefaultsOnly)
	bool mPlayFireEffects = true;
	/** Where it strikes. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPNoise> mHitNoise;
};

/** A beam. The longer it fires, the more it hurts. */
UCLASS()
class VARNHOLT_API UQPAmmoTypeLaser : public UQPAmmoTypeInstantHit
{
	GENERATED_BODY()
public:
	UQPAmmoTypeLaser() { mPlayFireEffects = false; }
	float GetTotalHitDamageAmount_Implementation(const FHitResult& hitResult, const UQPDamageType* damageType) const override;

private:
	/** At full dispersion: 0.5 is half as much again. */
	UPROPERTY(EditDefaultsOnly)
	float mBonusChargeDamagePercentage = 0.f;
};
