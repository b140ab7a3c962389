#include "Equipment/Weapons/QPAmmoTypeHoming.h"

#include "Character/QPCharacterPlayer.h"
#include "Creatures/QPCreature.h"
#include "Creatures/QPCreatureSubsystem.h"
#include "Engine/World.h"
#include "Equipment/QPHealthComponent.h"
#include "Equipment/Weapons/QPProjectile.h"
#include "Equipment/Weapons/QPWeapon.h"
#include "Framework/CollisionChannels.h"

bool UQPAmmoTypeHomingBase::CanHomingHitTarget_Implementation(const AActor* actor) const
{
	if (!IsValid(actor) || actor == mInstigator)
	{
		return false;
	}
	const UQPHealthComponent* const health = actor->FindComponentByClass<UQPHealthComponent>();
	if (const AQPProjectile* const projectile = Cast<AQPProjectile>(actor))
	{
		if (!projectile->CanBeHitByHomingAmmo())
		{
			return false;
		}
	}
	else if (health ? health->IsDead()
					: !mHomingOverrideTargets.ContainsByPredicate([actor](const FQPHomingTarget& known)
						  { return known.ActorClass && actor->IsA(known.ActorClass.Get()); }))
	{
		return false;
	}
	const FVector way = (actor->GetActorLocation() - mFiringTransform.GetLocation()).GetSafeNormal();
	return mHomingAngleLimit <= 0.f ||
		   FMath::RadiansToDegrees(FMath::Acos(FMath::Clamp(way | mFiringDirection, -1., 1.))) <= mHomingAngleLimit;
}

EHomingPriority UQPAmmoTypeHomingBase::GetPriorityLevelForActor_Implementation(const AActor* actor) const
{
	if (!IsValid(actor))
	{
		return EHomingPriority::HP_None;
	}
	for (const FQPHomingTarget& known : mHomingOverrideTargets)
	{
		if (known.ActorClass && actor->IsA(known.ActorClass.Get()))
		{
			return known.HomingPriority;
		}
	}
	const AQPProjectile* const projectile = Cast<AQPProjectile>(actor);
	const AQPCreatureSubsystem* const creatures = actor->IsA<AQPCreature>() ? AQPCreatureSubsystem::Get(GetWorld()) : nullptr;
	const bool isMinor = actor->IsA<AQPCharacterPlayer>() || (projectile && projectile->GetInstigator<AQPCharacterPlayer>()) ||
						 (creatures && creatures->IsProtectedCreature(actor->GetClass()));
	return isMinor ? EHomingPriority::HP_Low : EHomingPriority::HP_Medium;
}

bool UQPAmmoTypeHomingBase::GetNewHomingTarget(FHitResult& out_hitResult) const
{
	const UWorld* const world = GetWorld();
	const FVector start = mFiringTransform.GetLocation();
	const FVector end = start + mFiringDirection * GetMaxAmmoEffectiveRange();
	FHitResult ahead;
	Trace(ahead, start, end);
	out_hitResult = ahead;
	if (!world)
	{
		return false;
	}
	TArray<const AActor*> candidates;
	const auto consider = [&](const AActor* actor)
	{
		if (!candidates.Contains(actor) && CanHomingHitTarget(actor))
		{
			candidates.Add(actor);
		}
	};
	consider(ahead.GetActor());
	TArray<FOverlapResult> near;
	FCollisionQueryParams params(TEXT("Homing"));
	params.AddIgnoredActor(mInstigator);
	const FVector extent(FVector::Dist(start, end) / 2, mHomingOverlapSize, mHomingOverlapSize);
	world->OverlapMultiByChannel(
		near, (start + end) / 2, mFiringTransform.GetRotation(), WeaponChannel, FCollisionShape::MakeBox(extent), params);
	for (const FOverlapResult& overlap : near)
	{
		consider(overlap.GetActor());
	}

	EHomingPriority bestPriority = EHomingPriority::HP_None;
	double bestDistance = 0;
	bool isFound = false;
	for (const AActor* const candidate : candidates)
	{
		const EHomingPriority priority = GetPriorityLevelForActor(candidate);
		const double distance = FVector::Dist(start, candidate->GetActorLocation());
		if (priority == EHomingPriority::HP_None || priority < bestPriority ||
			(priority == bestPriority && distance >= bestDistance))
		{
			continue;
		}
		FHitResult hit = ahead;
		if (candidate != ahead.GetActor())
		{
			Trace(hit, start, candidate->GetActorLocation());
		}
		// The trace may have hit another possible target in front of the candidate. The shot then aims at the target that was hit.
		if (CanHomingHitTarget(hit.GetActor()))
		{
			out_hitResult = hit;
			bestPriority = priority;
			bestDistance = distance;
			isFound = true;
		}
	}
	return isFound;
}

void UQPAmmoTypeHoming::FireAmmunition_Implementation()
{
	Super::FireAmmunition_Implementation();
	if (IsValid(mWeapon.Get()))
	{
		mWeapon->PlayFireEffect(this);
	}
	if (HasAuthority())
	{
		FHitResult hit;
		GetNewHomingTarget(hit);
		ProcessHit(hit);
		NetMulticast_PlayEffects(hit);
	}
}

void UQPAmmoTypeHoming::NetMulticast_PlayEffects_Implementation(const FHitResult& hitResult)
{
	PlayEffects(hitResult);
}
