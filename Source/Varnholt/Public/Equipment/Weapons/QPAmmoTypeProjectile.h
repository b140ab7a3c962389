#pragma once

#include "Equipment/Weapons/QPAmmoTypeHoming.h"
#include "QPAmmoTypeProjectile.generated.h"

class AQPProjectile;

/** Spawns a projectile that flies by itself. If an override value is negative, the projectile keeps the value of its own class. */
UCLASS()
class VARNHOLT_API UQPAmmoTypeProjectile : public UQPAmmoTypeHomingBase
{
	GENERATED_BODY()
public:
	void FireAmmunition_Implementation() override;

	/** Applies the settings of the ammunition. Called before the projectile starts, and again after a saved projectile was loaded. */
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
	/** Seconds after which a projectile disappears if it has hit nothing. 0 for no limit. */
	UPROPERTY(EditDefaultsOnly)
	float mProjectileLifespan = 10.f;
	/** Time between the impact of a projectile and its removal, in seconds. 0 for no limit. */
	UPROPERTY(EditDefaultsOnly)
	float mProjectileStickspan = 5.f;
	/** True if projectiles of this kind can damage each other. */
	UPROPERTY(EditDefaultsOnly)
	bool mCanTakeDamageBySameProjectileOrChild = true;
	/** Applied around the projectile when its lifetime ends. */
	UPROPERTY(EditDefaultsOnly, Instanced)
	TArray<TObjectPtr<UQPDamageType>> mDamageTypesAtEndOfLife;
	/**
	 * Curves with inputs from 0 to 1:
	 * - OverLifespan: flight time divided by mProjectileLifespan.
	 * - OverDistanceToTarget: distance to the target divided by the ammunition's effective range.
	 */
	UPROPERTY(EditDefaultsOnly)
	FRuntimeFloatCurve mGravityScaleOverLifespan;
	UPROPERTY(EditDefaultsOnly)
	FRuntimeFloatCurve mHomingMagnitudeMultiplierOverLifespan;
	UPROPERTY(EditDefaultsOnly)
	FRuntimeFloatCurve mHomingMagnitudeMultiplierOverDistanceToTarget;
	UPROPERTY(EditDefaultsOnly)
	bool mHomingProjectile = false;
	/** If the target no longer exists, the projectile flies straight on (true) or to the last location of the target (false). */
	UPROPERTY(EditDefaultsOnly)
	bool mHomingNeedsValidTarget = false;
	UPROPERTY(EditDefaultsOnly)
	float mMaxHomingAccelerationMagnitudeOverride = -1.f;
};
