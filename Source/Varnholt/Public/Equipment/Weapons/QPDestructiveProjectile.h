#pragma once

#include "Equipment/Weapons/QPProjectile.h"
#include "QPDestructiveProjectile.generated.h"

/** A projectile whose explosion destroys all actors and plants that explosions can destroy. */
UCLASS()
class VARNHOLT_API AQPDestructiveProjectile : public AQPProjectile
{
	GENERATED_BODY()
public:
	AQPDestructiveProjectile();
	void OnExplode_Implementation() override;

	/** Area in which the explosion destroys actors and plants. */
	USphereComponent* GetDesctructionCollisionComponent() const { return mDestructionCollisionComp; }

private:
	void DestroyRelevantActors();
	void DestroyFoliage();

	UPROPERTY(VisibleAnywhere)
	TObjectPtr<USphereComponent> mDestructionCollisionComp;
	UPROPERTY(EditDefaultsOnly)
	bool mDestroysRelevantActors = true;
	UPROPERTY(EditDefaultsOnly)
	bool mDestroysFoliage = true;
	/** Maximum number of destruction effects that one explosion shows. Actors and plants are counted separately. */
	UPROPERTY(EditDefaultsOnly)
	int32 mMaxParticleSpawnsPerDetonation = 10;
};
