#pragma once

#include "Equipment/Weapons/QPDestructiveProjectile.h"
#include "QPStickyExplosive.generated.h"

/** A thrown charge: it tumbles, sticks to what it strikes, and explodes when it is told to, or when it is shot. */
UCLASS()
class VARNHOLT_API AQPStickyExplosive : public AQPDestructiveProjectile
{
	GENERATED_BODY()
public:
	AQPStickyExplosive();
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	float TakeDamage(float amount, const FDamageEvent& damageEvent, AController* eventInstigator, AActor* damageCauser) override;
	void TriggerSecondary() override { SetLifeSpan(AtOnce); }
	/** Server. At once when there is no time. */
	UFUNCTION(BlueprintCallable)
	void SetToDetonate(float seconds);

protected:
	void OnImpact_Native(const FHitResult& hitResult) override;
	UFUNCTION()
	void OnRep_DetonateIn();

private:
	/** Everybody counts down for themselves. */
	UPROPERTY(ReplicatedUsing = OnRep_DetonateIn)
	float mDetonateIn = 0.f;
	/** For content: how far it reaches into the surroundings. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly, meta = (AllowPrivateAccess = "true"))
	TObjectPtr<USphereComponent> mEnvironmentDestructionSphere;
};
