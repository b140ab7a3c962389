#include "Equipment/Weapons/QPAmmoTypeProjectile.h"

#include "Components/SphereComponent.h"
#include "Engine/World.h"
#include "Equipment/QPDamageType.h"
#include "Equipment/Weapons/QPProjectile.h"
#include "Equipment/Weapons/QPProjectileMovementComponent.h"
#include "Equipment/Weapons/QPWeapon.h"
#include "GameFramework/Pawn.h"

void UQPAmmoTypeProjectile::FireAmmunition_Implementation()
{
	Super::FireAmmunition_Implementation();
	if (IsValid(mWeapon.Get()))
	{
		mWeapon->PlayFireEffect(this);
	}
	if (HasAuthority())
	{
		ProjectileFire();
	}
}

void UQPAmmoTypeProjectile::ProjectileFire()
{
	AActor* target = IsValid(mAmmoTarget.Get()) ? mAmmoTarget.Get() : nullptr;
	FHitResult search;
	if (mHomingProjectile && !target && GetNewHomingTarget(search))
	{
		target = search.GetActor();
	}
	mFiringTransform.SetScale3D(mFiringTransform.GetScale3D() * GetAmmoScale());
	AQPProjectile* const projectile = GetWorld()->SpawnActorDeferred<AQPProjectile>(mProjectileClass.Get(), mFiringTransform,
		GetHolder(), mInstigator, ESpawnActorCollisionHandlingMethod::AlwaysSpawn, ESpawnActorScaleMethod::MultiplyWithRoot);
	if (!projectile)
	{
		return;
	}
	if (mHomingProjectile && target)
	{
		projectile->SetTargetActor(target);
	}
	else if (mHomingProjectile)
	{
		projectile->SetTargetLocation(search.IsValidBlockingHit() ? search.Location : search.TraceEnd);
	}
	SetupProjectile(projectile);
	projectile->FinishSpawning(mFiringTransform);
	AmmoFiredDelegate.Broadcast(projectile);
}

void UQPAmmoTypeProjectile::SetupProjectile_Implementation(AQPProjectile* projectile)
{
	projectile->SetInstigator(mInstigator);
	for (AActor* const shooter : {GetTypedOuter<AActor>(), static_cast<AActor*>(mInstigator.Get())})
	{
		if (IsValid(shooter) && shooter != projectile)
		{
			projectile->GetCollisionComp()->IgnoreActorWhenMoving(shooter, true);
		}
	}
	projectile->SetSourceAmmoDescriptor(this);
	// SetSourceAmmoDescriptor has copied this object. Uses the damage types of the copy, because this object may be destroyed before the
	// impact.
	const UQPAmmoTypeProjectile& own = *projectile->GetSourceAmmoDescriptor();
	projectile->SetImpactDamageTypes(TArray<UQPDamageType*>(own.GetDamageTypesOnImpact()));
	projectile->SetEndOfLifeDamageTypes(TArray<UQPDamageType*>(own.mDamageTypesAtEndOfLife));
	projectile->SetLifespans(mProjectileLifespan, mProjectileStickspan);
	projectile->SetCurveGravityScaleOverLifespan(mGravityScaleOverLifespan);
	projectile->SetCurveHomingStrengthOverLifespan(mHomingMagnitudeMultiplierOverLifespan);
	projectile->SetCurveHomingStrengthOverDistanceToTarget(mHomingMagnitudeMultiplierOverDistanceToTarget);
	projectile->SetIsHomingProjectile(mHomingProjectile);
	projectile->SetLook(GetAmmoColor(), GetAmmoScale());
	if (mMaxHomingAccelerationMagnitudeOverride >= 0.f)
	{
		projectile->SetMaximumHomingAccelerationMagnitude(mMaxHomingAccelerationMagnitudeOverride);
	}
	if (mInitialProjectileSpeedOverride >= 0.f)
	{
		projectile->GetProjectileMovement()->InitialSpeed = mInitialProjectileSpeedOverride;
	}
	if (mProjectileMaxSpeedOverride >= 0.f)
	{
		projectile->GetProjectileMovement()->MaxSpeed = mProjectileMaxSpeedOverride;
	}
	if (mProjectileHealthOverride >= 0.f)
	{
		projectile->SetInitialHealth(mProjectileHealthOverride);
	}
	if (!projectile->GetThrowRotation().IsNearlyZero())
	{
		projectile->SetAndEnableRotation(1.f);
	}
}
