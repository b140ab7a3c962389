#pragma once

#include "Engine/HitResult.h"
#include "GameFramework/DamageType.h"
#include "QPDamageType.generated.h"

class AController;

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

	/** For whoever hurts with it. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mDamageAmount = 1.f;
	/** Reaches players while nothing else does. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	bool mPlayerIsAlwaysVulnerable = false;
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
