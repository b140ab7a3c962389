#include "Equipment/Weapons/QPAmmoTypeInstantHit.h"

#include "Creatures/QPNoise.h"
#include "Equipment/QPDamageType.h"
#include "Equipment/Weapons/QPWeapon.h"
#include "VarnholtLog.h"

void UQPAmmoTypeInstantHit::FireAmmunition_Implementation()
{
	Super::FireAmmunition_Implementation();
	if (mPlayFireEffects && IsValid(mWeapon.Get()))
	{
		mWeapon->PlayFireEffect(this);
	}
	if (HasAuthority())
	{
		const FVector start = mFiringTransform.GetLocation();
		FHitResult hit;
		CalcWeaponFire(start, start + mFiringTransform.GetUnitAxis(EAxis::X) * GetMaxAmmoEffectiveRange(), hit);
		ProcessHit(hit);
		NetMulticast_PlayEffects(hit);
	}
}

void UQPAmmoTypeInstantHit::CalcWeaponFire(const FVector& start, const FVector& end, FHitResult& out_hitResult) const
{
	if (!IsValid(mWeapon.Get()) || !GetWorld())
	{
		UE_LOG(LogEquipment, Error, TEXT("%s: Trying to shoot without a weapon."), *GetName());
		return;
	}
	Trace(out_hitResult, start, end);
}

void UQPAmmoTypeInstantHit::ProcessHit_Implementation(const FHitResult& hitResult)
{
	DealDamage(hitResult);
	AmmoFiredDelegate.Broadcast(nullptr);
	if (hitResult.bBlockingHit)
	{
		UQPNoise::MakeNoiseOfType(mHitNoise, mWeapon, hitResult.Location);
	}
}

void UQPAmmoTypeInstantHit::NetMulticast_PlayEffects_Implementation(const FHitResult& hitResult)
{
	PlayEffects(hitResult);
}

float UQPAmmoTypeInstantHit::GetHitDamage(const FHitResult& hit, const UQPDamageType& damageType) const
{
	return GetTotalHitDamageAmount(hit, &damageType);
}

float UQPAmmoTypeInstantHit::GetTotalHitDamageAmount_Implementation(
	const FHitResult& hitResult, const UQPDamageType* damageType) const
{
	return damageType ? GetDamageAmount(*damageType, hitResult.Distance) : 0.f;
}

float UQPAmmoTypeLaser::GetTotalHitDamageAmount_Implementation(const FHitResult& hitResult, const UQPDamageType* damageType) const
{
	const float charge = IsValid(mWeapon.Get()) ? mWeapon->GetNormalizedDispersionValue() : 0.f;
	return Super::GetTotalHitDamageAmount_Implementation(hitResult, damageType) * (1.f + charge * mBonusChargeDamagePercentage);
}
