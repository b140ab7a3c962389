#pragma once

#include "Engine/HitResult.h"
#include "Equipment/Weapons/QPAmmoType.h"
#include "QPAmmoTypeHoming.generated.h"

/** Determines which target is chosen if there are several near the aim. */
UENUM(BlueprintType)
enum class EHomingPriority : uint8
{
	/** Actors with this priority are never chosen as a target. */
	HP_None,
	HP_Low,
	HP_Medium,
	HP_High,
	HP_Num UMETA(Hidden)
};

USTRUCT(BlueprintType)
struct VARNHOLT_API FQPHomingTarget
{
	GENERATED_BODY()

	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AActor> ActorClass;
	UPROPERTY(EditDefaultsOnly)
	EHomingPriority HomingPriority = EHomingPriority::HP_Medium;
};

/** Base class of ammunition that finds a target near the aim. */
UCLASS(Abstract)
class VARNHOLT_API UQPAmmoTypeHomingBase : public UQPAmmoType
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintNativeEvent)
	EHomingPriority GetPriorityLevelForActor(const AActor* actor) const;
	virtual EHomingPriority GetPriorityLevelForActor_Implementation(const AActor* actor) const;
	UFUNCTION(BlueprintNativeEvent)
	bool CanHomingHitTarget(const AActor* actor) const;
	virtual bool CanHomingHitTarget_Implementation(const AActor* actor) const;

protected:
	/** Server: finds a target. Returns false if there is none. In that case, out_hitResult is the hit straight ahead. */
	bool GetNewHomingTarget(FHitResult& out_hitResult) const;

private:
	/** Half the width and height of the box along the line of aim in which targets are searched, in cm. */
	UPROPERTY(EditDefaultsOnly)
	float mHomingOverlapSize = 2000.f;
	/** Largest angle between aim and target, in degrees. 0 for no limit. */
	UPROPERTY(EditDefaultsOnly)
	float mHomingAngleLimit = 10.f;
	/** Target priorities of classes. Classes in this list can be targets even if they have no health. */
	UPROPERTY(EditDefaultsOnly)
	TArray<FQPHomingTarget> mHomingOverrideTargets;
};

/** Ammunition that finds a target near the aim and hits it immediately, without a projectile. */
UCLASS()
class VARNHOLT_API UQPAmmoTypeHoming : public UQPAmmoTypeHomingBase
{
	GENERATED_BODY()
public:
	void FireAmmunition_Implementation() override;

	UFUNCTION(BlueprintNativeEvent)
	void PlayEffects(const FHitResult& hitResult);
	virtual void PlayEffects_Implementation(const FHitResult& hitResult) { SpawnImpactEffects(hitResult); }
	UFUNCTION(BlueprintNativeEvent)
	void ProcessHit(const FHitResult& hitResult);
	virtual void ProcessHit_Implementation(const FHitResult& hitResult) { DealDamage(hitResult); }

protected:
	UFUNCTION(NetMulticast, Unreliable)
	void NetMulticast_PlayEffects(const FHitResult& hitResult);
};
