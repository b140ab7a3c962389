#pragma once

#include "Engine/HitResult.h"
#include "GameFramework/DamageType.h"
#include "QPDamageType.generated.h"

class AController;
class UAkAudioEvent;
class UParticleSystem;

/**
 * Turns one hit into damage. Whoever hurts others holds instances of its own, set up for it, and calls ProcessDamage on the server.
 *
 * This one only knocks characters back.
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
	/** What is seen and heard where it strikes, on this machine. */
	UFUNCTION(BlueprintCallable)
	virtual void SpawnEffects(const FHitResult& hitResult, AActor* outer) const;

	/** For whoever hurts with it. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mDamageAmount = 1.f;
	/** Reaches players while nothing else does. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	bool mPlayerIsAlwaysVulnerable = false;
	/** Breaks fences, rocks and plants that can be broken. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	bool mShouldDamageDestructible = false;
	/** Creatures forget for a while whom they are after. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	bool mAlwaysCauseStun = false;
	/** Gas, at one place or all around. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	bool mIsGasPointType = false;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	bool mIsGasRadialType = false;

private:
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UAkAudioEvent> mImpactAudioEvent;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UParticleSystem> mImpactParticle;
	/** Both go along with what was hit. */
	UPROPERTY(EditDefaultsOnly)
	bool mAttachParticleToTarget = false;
};

/** Hurts the actor that was hit. */
UCLASS()
class VARNHOLT_API UQPPointDamageType : public UQPDamageType
{
	GENERATED_BODY()
public:
	void ProcessDamage(const FHitResult& hitResult, AController* instigator, AActor* damageCauser, float damageAmount,
		TArray<AActor*> ignoredActors) const override;
};

/** An explosion: hurts whoever is near and not behind something, and throws characters away. */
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
	/** Leaves no plants there that anything can destroy. */
	UPROPERTY(EditDefaultsOnly)
	bool mShouldRemoveFoliage = false;
	/** Whoever stands at the edge is thrown with the whole impulse. Nearer, it is this power of the way there. */
	UPROPERTY(EditDefaultsOnly)
	float mDamageImpulseFalloff = 1.f;
};
