#include "Engine/DamageEvents.h"

#include "GameFramework/Actor.h"

void FDamageEvent::GetBestHitInfo(
	const AActor* hitActor, const AActor* hitInstigator, FHitResult& outHit, FVector& outImpulseDirection) const
{
	// The event has no location. Uses the actor's location, and the direction away from the instigator.
	if (hitActor)
	{
		outHit = FHitResult(const_cast<AActor*>(hitActor), nullptr, hitActor->GetActorLocation(), FVector::ZeroVector);
		if (hitInstigator)
		{
			outImpulseDirection = (hitActor->GetActorLocation() - hitInstigator->GetActorLocation()).GetSafeNormal();
		}
	}
}

void FPointDamageEvent::GetBestHitInfo(const AActor*, const AActor*, FHitResult& outHit, FVector& outImpulseDirection) const
{
	outHit = HitInfo;
	outImpulseDirection = ShotDirection;
}

float FRadialDamageParams::GetDamageScale(float distanceFromEpicenter) const
{
	if (distanceFromEpicenter >= GetMaxRadius())
	{
		return 0.f;
	}
	if (DamageFalloff == 0.f || distanceFromEpicenter <= InnerRadius)
	{
		return 1.f;
	}
	return FMath::Pow(1.f - (distanceFromEpicenter - InnerRadius) / (OuterRadius - InnerRadius), DamageFalloff);
}

void FRadialDamageEvent::GetBestHitInfo(
	const AActor* hitActor, const AActor* hitInstigator, FHitResult& outHit, FVector& outImpulseDirection) const
{
	if (ComponentHits.IsEmpty())
	{
		FDamageEvent::GetBestHitInfo(hitActor, hitInstigator, outHit, outImpulseDirection);
		return;
	}
	outHit = ComponentHits[0];
	outImpulseDirection = (outHit.ImpactPoint - Origin).GetSafeNormal();
}
