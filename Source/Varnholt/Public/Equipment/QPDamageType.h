#pragma once

#include "Engine/HitResult.h"
#include "GameFramework/DamageType.h"
#include "QPDamageType.generated.h"

class AController;
class UAkAudioEvent;
class UParticleSystem;

/**
 * Applies the damage of one hit. Each damage source has its own instances with its own settings, and calls ProcessDamage on the server.
 *
 * The base class only knocks characters back.
 */
UCLASS(EditInlineNew, DefaultToInstanced)
class VARNHOLT_API UQPDamageType : public UDamageType
{
	GENERATED_BODY()
public:
	UQPDamageType();

	UFUNCTION(BlueprintCallable)
	virtual void ProcessDamage(const FHitResult& hitResult, AController* instigator, AActor* damageCauser, float damageAmount,
		TArray<AActor*> ignoredActors) const;
	/** Plays the impact effects on this computer. */
	UFUNCTION(BlueprintCallable)
	virtual void SpawnEffects(const FHitResult& hitResult, AActor* outer) const;

	/** Damage of one hit. The weapon or other source of the hit passes this amount to ProcessDamage. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mDamageAmount = 1.f;
	/** True to hurt players who are protected from other damage, for example in a vehicle. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	bool mPlayerIsAlwaysVulnerable = false;
	/** True to break fences, rocks and plants that can be broken. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	bool mShouldDamageDestructible = false;
	/** True to stun creatures, which then forget their target for a while. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	bool mAlwaysCauseStun = false;
	/** True for gas that hurts a single actor. mIsGasRadialType is true for gas that hurts all actors in a radius. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	bool mIsGasPointType = false;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	bool mIsGasRadialType = false;

private:
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UAkAudioEvent> mImpactAudioEvent;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UParticleSystem> mImpactParticle;
	/** True if the effects move with the actor that was hit. */
	UPROPERTY(EditDefaultsOnly)
	bool mAttachParticleToTarget = false;
};

/** Damages the actor that was hit. */
UCLASS()
class VARNHOLT_API UQPPointDamageType : public UQPDamageType
{
	GENERATED_BODY()
public:
	void ProcessDamage(const FHitResult& hitResult, AController* instigator, AActor* damageCauser, float damageAmount,
		TArray<AActor*> ignoredActors) const override;
};

/** An explosion. Damages all actors in its radius that are not behind an obstacle, and knocks characters back. */
UCLASS()
class VARNHOLT_API UQPRadialDamageType : public UQPDamageType
{
	GENERATED_BODY()
public:
	void ProcessDamage(const FHitResult& hitResult, AController* instigator, AActor* damageCauser, float damageAmount,
		TArray<AActor*> ignoredActors) const override;

private:
	void KnockBack(const UWorld& world, const FVector& origin) const;

	UPROPERTY(EditDefaultsOnly)
	float mDamageRadius = 100.f;
	/** True to remove all removable plants within mDamageRadius. */
	UPROPERTY(EditDefaultsOnly)
	bool mShouldRemoveFoliage = false;
	/** The impulse is multiplied by (distance from the center / radius) to the power of this value. It is strongest at the edge. */
	UPROPERTY(EditDefaultsOnly)
	float mDamageImpulseFalloff = 1.f;
	/** Has no effect, because destructible objects are not pushed. Exists for damage types that set it. */
	UPROPERTY(EditDefaultsOnly)
	float mDestructibleImpulseFalloff = 1.f;
};
