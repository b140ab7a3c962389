#include "Components/PrimitiveComponent.h"
#include "Engine/DamageEvents.h"
#include "Engine/Engine.h"
#include "Engine/World.h"
#include "GameFramework/Actor.h"
#include "Kismet/GameplayStatics.h"

float UGameplayStatics::ApplyDamage(AActor* damagedActor, float baseDamage, AController* eventInstigator, AActor* damageCauser,
	TSubclassOf<UDamageType> damageType)
{
	return damagedActor && baseDamage != 0.f
			   ? damagedActor->TakeDamage(baseDamage, FDamageEvent(damageType), eventInstigator, damageCauser)
			   : 0.f;
}

float UGameplayStatics::ApplyPointDamage(AActor* damagedActor, float baseDamage, const FVector& hitFromDirection,
	const FHitResult& hit, AController* eventInstigator, AActor* damageCauser, TSubclassOf<UDamageType> damageType)
{
	return damagedActor && baseDamage != 0.f
			   ? damagedActor->TakeDamage(
					 baseDamage, FPointDamageEvent(baseDamage, hit, hitFromDirection, damageType), eventInstigator, damageCauser)
			   : 0.f;
}

namespace
{
	/** Returns true if nothing blocks the explosion. `outHit` is where it hits the component. */
	bool IsReached(const UWorld& world, UPrimitiveComponent& component, const FVector& origin,
		const TArray<AActor*>& ignoreActors, const AActor* causer, ECollisionChannel preventionChannel, FHitResult& outHit)
	{
		FCollisionQueryParams params(TEXT("RadialDamage"), true, causer);
		params.AddIgnoredActors(ignoreActors);
		const FVector target = component.Bounds.Origin;
		if (preventionChannel != ECC_MAX && world.LineTraceSingleByChannel(outHit, origin, target, preventionChannel, params))
		{
			return outHit.GetActor() == component.GetOwner();
		}
		// Nothing is in the way, so the explosion reaches the component. Uses the center of the component as the hit point.
		outHit = FHitResult(component.GetOwner(), &component, target, (origin - target).GetSafeNormal());
		return true;
	}
}

bool UGameplayStatics::ApplyRadialDamageWithFalloff(const UObject* worldContext, float baseDamage, float minimumDamage,
	const FVector& origin, float damageInnerRadius, float damageOuterRadius, float damageFalloff,
	TSubclassOf<UDamageType> damageType, const TArray<AActor*>& ignoreActors, AActor* damageCauser, AController* instigatedBy,
	ECollisionChannel damagePreventionChannel)
{
	const UWorld* const world = GEngine->GetWorldFromContextObject(worldContext, EGetWorldErrorMode::LogAndReturnNull);
	if (!world)
	{
		return false;
	}
	FCollisionQueryParams params(TEXT("RadialDamage"), false, damageCauser);
	params.AddIgnoredActors(ignoreActors);
	TArray<FOverlapResult> overlaps;
	world->OverlapMultiByObjectType(overlaps, origin, FQuat::Identity,
		FCollisionObjectQueryParams(FCollisionObjectQueryParams::AllDynamicObjects),
		FCollisionShape::MakeSphere(damageOuterRadius), params);

	// Finds all victims before the first one takes damage, because the reaction of a victim may destroy other victims.
	TArray<TWeakObjectPtr<AActor>> victims;
	TArray<FRadialDamageEvent> events;
	for (const FOverlapResult& overlap : overlaps)
	{
		AActor* const actor = overlap.GetActor();
		FHitResult hit;
		if (!actor || !actor->CanBeDamaged() ||
			!IsReached(*world, *overlap.GetComponent(), origin, ignoreActors, damageCauser, damagePreventionChannel, hit))
		{
			continue;
		}
		int32 index = victims.IndexOfByKey(actor);
		if (index == INDEX_NONE)
		{
			index = victims.Add(actor);
			FRadialDamageEvent& event = events.AddDefaulted_GetRef();
			event.DamageTypeClass = damageType;
			event.Origin = origin;
			event.Params = {baseDamage, minimumDamage, damageInnerRadius, damageOuterRadius, damageFalloff};
		}
		events[index].ComponentHits.Add(hit);
	}
	bool hurtSomebody = false;
	for (int32 index = 0; index < victims.Num(); ++index)
	{
		if (AActor* const actor = victims[index].Get())
		{
			hurtSomebody |= actor->TakeDamage(baseDamage, events[index], instigatedBy, damageCauser) != 0.f;
		}
	}
	return hurtSomebody;
}
