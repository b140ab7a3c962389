#pragma once

#include "Equipment/Weapons/QPAmmoTypeHoming.h"
#include "QPAmmoTypeProjectile.generated.h"

class AQPProjectile;

/** Puts something into the world that flies there by itself. Negative values leave it its own. */
UCLASS()
class VARNHOLT_API UQPAmmoTypeProjectile : public UQPAmmoTypeHomingBase
{
	GENERATED_BODY()
public:
	void FireAmmunition_Implementation() override;

	/** Before it begins to fly, and again after a load. */
	UFUNCTION(BlueprintNativeEvent)
	void SetupProjectile(AQPProjectile* projectile);
	virtual void SetupProjectile_Implementation(AQPProjectile* projectile);

	TSubclassOf<AQPProjectile> GetProjectileClass() const { return mProjectileClass; }
	float GetInitialSpeedOverride() const { return mInitialProjectileSpeedOverride; }
	const TArray<TObjectPtr<UQPDamageType>>& GetDamageTypesEndOfLife() const { return mDamageTypesAtEndOfLife; }
	bool CanTakeDamageBySameProjectileOrChild() const { return mCanTakeDamageBySameProjectileOrChild; }
	bool NeedsValidTarget() const { return mHomingNeedsValidTarget; }

private:
	void ProjectileFire();

	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPProjectile> mProjectileClass;
	UPROPERTY(EditDefaultsOnly)
	float mInitialProjectileSpeedOverride = -1.f;
	UPROPERTY(EditDefaultsOnly)
	float mProjectileMaxSpeedOverride = -1.f;
	UPROPERTY(EditDefaultsOnly)
	float mProjectileHealthOverride = -1.f;
	/** Seconds, while it flies and once it has struck; 0 = it waits until somebody ends it. */
	UPROPERTY(EditDefaultsOnly)
	float mProjectileLifespan = 10.f;
	UPROPERTY(EditDefaultsOnly)
	float mProjectileStickspan = 5.f;
	/** Those of the same kind can break each other. */
	UPROPERTY(EditDefaultsOnly)
	bool mCanTakeDamageBySameProjectileOrChild = true;
	/** Around the place where it ends. */
	UPROPERTY(EditDefaultsOnly, Instanced)
	TArray<TObjectPtr<UQPDamageType>> mDamageTypesAtEndOfLife;
	/** These go from 0 to 1 with its life, or with the way to the target in ranges of this ammunition. */
	UPROPERTY(EditDefaultsOnly)
	FRuntimeFloatCurve mGravityScaleOverLifespan;
	UPROPERTY(EditDefaultsOnly)
	FRuntimeFloatCurve mHomingMagnitudeMultiplierOverLifespan;
	UPROPERTY(EditDefaultsOnly)
	FRuntimeFloatCurve mHomingMagnitudeMultiplierOverDistanceToTarget;
	UPROPERTY(EditDefaultsOnly)
	bool mHomingProjectile = false;
	/** It flies straight on without one. Otherwise it goes on to where its target was. */
	UPROPERTY(EditDefaultsOnly)
	bool mHomingNeedsValidTarget = false;
	UPROPERTY(EditDefaultsOnly)
	float mMaxHomingAccelerationMagnitudeOverride = -1.f;
};
