#pragma once

#include "Engine/HitResult.h"
#include "Equipment/Weapons/QPAmmoType.h"
#include "QPAmmoTypeHoming.generated.h"

/** Which of several targets is sought first. */
UENUM(BlueprintType)
enum class EHomingPriority : uint8
{
	/** Never. */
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

/** Seeks its target near where the shooter aims. */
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
	/** Server. Without a target the hit is what lies straight ahead. */
	bool GetNewHomingTarget(FHitResult& out_hitResult) const;

private:
	/** How far from the aim it looks, to each side. */
	UPROPERTY(EditDefaultsOnly)
	float mHomingOverlapSize = 2000.f;
	/** Degrees off the aim; 0 = any. */
	UPROPERTY(EditDefaultsOnly)
	float mHomingAngleLimit = 10.f;
	/** What else can be a target besides those that can die, and which of all come first. */
	UPROPERTY(EditDefaultsOnly)
	TArray<FQPHomingTarget> mHomingOverrideTargets;
};

/** Strikes its target at once. */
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
