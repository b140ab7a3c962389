#pragma once

#include "Engine/HitResult.h"
#include "Equipment/Weapons/QPAmmoType.h"
#include "Math/Interval.h"
#include "QPAmmoTypeSpreadshot.generated.h"

/** Fires many small shots at the same time, each in its own direction. */
UCLASS()
class VARNHOLT_API UQPAmmoTypeSpreadshot : public UQPAmmoType
{
	GENERATED_BODY()
public:
	void FireAmmunition_Implementation() override;

	UFUNCTION(BlueprintNativeEvent)
	void PlayEffects(const TArray<FHitResult>& hitResults);
	virtual void PlayEffects_Implementation(const TArray<FHitResult>& hitResults);
	UFUNCTION(BlueprintNativeEvent)
	void ProcessHit(const FHitResult& hitResult);
	virtual void ProcessHit_Implementation(const FHitResult& hitResult) { DealDamage(hitResult); }

protected:
	UFUNCTION(NetMulticast, Unreliable)
	void NetMulticast_PlayEffects(const TArray<FHitResult>& hitResults);

private:
	UPROPERTY(EditDefaultsOnly)
	FInt32Interval mNumShots = FInt32Interval(5, 10);
	/** Full angle of the cone in which the shots are spread. */
	UPROPERTY(EditDefaultsOnly)
	float mSpreadAngleDegrees = 0.f;
};
