#pragma once

#include "Equipment/Weapons/QPProjectile.h"
#include "QPDestructiveProjectile.generated.h"

/** Its explosion destroys what explosions can destroy. */
UCLASS()
class VARNHOLT_API AQPDestructiveProjectile : public AQPProjectile
{
	GENERATED_BODY()
public:
	AQPDestructiveProjectile();
	void OnExplode_Implementation() override;

	/** So far it reaches. */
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
	/** For actors, and for plants. */
	UPROPERTY(EditDefaultsOnly)
	int32 mMaxParticleSpawnsPerDetonation = 10;
};
