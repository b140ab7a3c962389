#include "Equipment/Weapons/QPAmmoTypeSpreadshot.h"

#include "Equipment/Weapons/QPWeapon.h"

void UQPAmmoTypeSpreadshot::FireAmmunition_Implementation()
{
	Super::FireAmmunition_Implementation();
	if (!HasAuthority())
	{
		return;
	}
	if (const int32 count = FMath::RandRange(mNumShots.Min, FMath::Max(mNumShots.Min, mNumShots.Max)); count > 0)
	{
		if (IsValid(mWeapon.Get()))
		{
			mWeapon->Multicast_PlayFireEffect(this);
		}
		const FVector start = mFiringTransform.GetLocation();
		const float halfAngle = FMath::DegreesToRadians(mSpreadAngleDegrees / 2);
		TArray<FHitResult> hits;
		for (int32 index = 0; index < count; ++index)
		{
			const FVector direction = FMath::VRandCone(mFiringTransform.GetUnitAxis(EAxis::X), halfAngle);
			if (Trace(hits.AddDefaulted_GetRef(), start, start + direction * GetMaxAmmoEffectiveRange()))
			{
				ProcessHit(hits.Last());
			}
		}
		NetMulticast_PlayEffects(hits);
	}
	AmmoFiredDelegate.Broadcast(nullptr);
}

void UQPAmmoTypeSpreadshot::NetMulticast_PlayEffects_Implementation(const TArray<FHitResult>& hitResults)
{
	PlayEffects(hitResults);
}

void UQPAmmoTypeSpreadshot::PlayEffects_Implementation(const TArray<FHitResult>& hitResults)
{
	for (const FHitResult& hit : hitResults)
	{
		SpawnImpactEffects(hit);
	}
}
