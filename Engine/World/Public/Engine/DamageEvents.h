#pragma once

#include "CoreMinimal.h"
#include "Engine/HitResult.h"
#include "GameFramework/DamageType.h"
#include "Templates/SubclassOf.h"
#include "DamageEvents.generated.h"

class AActor;
class UPrimitiveComponent;

USTRUCT()
struct ENGINE_API FDamageEvent
{
	GENERATED_BODY()

	FDamageEvent() = default;
	explicit FDamageEvent(TSubclassOf<UDamageType> damageType) : DamageTypeClass(damageType) {}
	virtual ~FDamageEvent() = default;

	static const int32 ClassID = 0;
	virtual bool IsOfType(int32 id) const { return id == FDamageEvent::ClassID; }
	/** Returns where the damage hit the actor and in which direction it pushes. */
	virtual void GetBestHitInfo(
		const AActor* hitActor, const AActor* hitInstigator, FHitResult& outHit, FVector& outImpulseDirection) const;

	/** Null means UDamageType itself. */
	UPROPERTY()
	TSubclassOf<UDamageType> DamageTypeClass;
};

/** Damage at one point, such as a shot or a blow. */
USTRUCT()
struct ENGINE_API FPointDamageEvent : public FDamageEvent
{
	GENERATED_BODY()

	FPointDamageEvent() = default;
	FPointDamageEvent(float damage, const FHitResult& hit, const FVector& shotDirection, TSubclassOf<UDamageType> damageType)
		: FDamageEvent(damageType), Damage(damage), ShotDirection(shotDirection), HitInfo(hit)
	{
	}

	static const int32 ClassID = 1;
	bool IsOfType(int32 id) const override { return id == FPointDamageEvent::ClassID || FDamageEvent::IsOfType(id); }
	void GetBestHitInfo(
		const AActor* hitActor, const AActor* hitInstigator, FHitResult& outHit, FVector& outImpulseDirection) const override;

	UPROPERTY()
	float Damage = 0.f;
	UPROPERTY()
	FVector ShotDirection = FVector::ZeroVector;
	UPROPERTY()
	FHitResult HitInfo;
};

/** Damage that decreases between an inner and an outer radius. */
USTRUCT()
struct ENGINE_API FRadialDamageParams
{
	GENERATED_BODY()

	/** Returns 1 within the inner radius and 0 beyond the outer one. */
	float GetDamageScale(float distanceFromEpicenter) const;
	float GetMaxRadius() const { return FMath::Max(InnerRadius, OuterRadius); }

	UPROPERTY()
	float BaseDamage = 0.f;
	UPROPERTY()
	float MinimumDamage = 0.f;
	UPROPERTY()
	float InnerRadius = 0.f;
	UPROPERTY()
	float OuterRadius = 0.f;
	UPROPERTY()
	float DamageFalloff = 1.f;
};

/** Damage in a radius, such as an explosion. */
USTRUCT()
struct ENGINE_API FRadialDamageEvent : public FDamageEvent
{
	GENERATED_BODY()

	static const int32 ClassID = 2;
	bool IsOfType(int32 id) const override { return id == FRadialDamageEvent::ClassID || FDamageEvent::IsOfType(id); }
	void GetBestHitInfo(
		const AActor* hitActor, const AActor* hitInstigator, FHitResult& outHit, FVector& outImpulseDirection) const override;

	UPROPERTY()
	FRadialDamageParams Params;
	UPROPERTY()
	FVector Origin = FVector::ZeroVector;
	/** One hit for each component in range. */
	UPROPERTY()
	TArray<FHitResult> ComponentHits;
};
