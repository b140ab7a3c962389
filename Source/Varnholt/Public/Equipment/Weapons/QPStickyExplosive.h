#pragma once

#include "Equipment/Weapons/QPDestructiveProjectile.h"
#include "QPStickyExplosive.generated.h"

/** A thrown explosive. It rotates, sticks to what it hits, and explodes when it is triggered or shot. */
UCLASS()
class VARNHOLT_API AQPStickyExplosive : public AQPDestructiveProjectile
{
	GENERATED_BODY()
public:
	AQPStickyExplosive();
	void PostInitProperties() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	float TakeDamage(float amount, const FDamageEvent& damageEvent, AController* eventInstigator, AActor* damageCauser) override;
	void TriggerSecondary() override { SetToDetonate(0.f); }
	/** Server: sets the time until the explosion, in seconds. 0 means immediately. */
	UFUNCTION(BlueprintCallable)
	void SetToDetonate(float seconds);

protected:
	void OnImpact_Native(const FHitResult& hitResult) override;
	UFUNCTION()
	void OnRep_DetonateIn();

private:
	/** Seconds from the trigger to the explosion. 0 before the trigger. Replicated once, then each computer counts down by itself. */
	UPROPERTY(ReplicatedUsing = OnRep_DetonateIn)
	float mDetonateIn = 0.f;
	/** Used only by Blueprints: radius of the explosion's effect on the surroundings. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly, meta = (AllowPrivateAccess = "true"))
	TObjectPtr<USphereComponent> mEnvironmentDestructionSphere;
};
