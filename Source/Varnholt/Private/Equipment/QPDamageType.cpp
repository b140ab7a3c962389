#include "Equipment/QPDamageType.h"

#include "AkGameplayStatics.h"
#include "Engine/World.h"
#include "Environment/Foliage/QPFoliageIdentifier.h"
#include "Environment/Foliage/QPFoliageRemovalSubsystem.h"
#include "GameFramework/Character.h"
#include "GameFramework/PlayerController.h"
#include "Kismet/GameplayStatics.h"
#include "VarnholtLog.h"

UQPDamageType::UQPDamageType()
{
	DamageImpulse = 0.f;
	DestructibleImpulse = 0.f;
}

void UQPDamageType::ProcessDamage(const FHitResult& hitResult, AController* instigator, AActor* damageCauser, float damageAmount,
	TArray<AActor*> ignoredActors) const
{
	ACharacter* const character = Cast<ACharacter>(hitResult.GetActor());
	if (IsValid(character) && DamageImpulse > 0.f)
	{
		character->LaunchCharacter((-hitResult.Normal).GetSafeNormal() * DamageImpulse, true, true);
	}
}

void UQPDamageType::SpawnEffects(const FHitResult& hitResult, AActor* outer) const
{
	const FVector place = hitResult.ImpactPoint;
	const FRotator rotation = (-hitResult.ImpactNormal).Rotation();
	if (mAttachParticleToTarget && IsValid(hitResult.GetActor()))
	{
		USceneComponent* const target = hitResult.GetActor()->GetRootComponent();
		UGameplayStatics::SpawnEmitterAttached(
			mImpactParticle, target, NAME_None, place, rotation, FVector::OneVector, EAttachLocation::KeepWorldPosition);
		UAkGameplayStatics::PostEventAttached(mImpactAudioEvent, target);
	}
	else if (IsValid(outer))
	{
		UGameplayStatics::SpawnEmitterAtLocation(outer, mImpactParticle, place, rotation);
		UAkGameplayStatics::PostEventAtLocation(mImpactAudioEvent, place, hitResult.ImpactNormal.Rotation(), outer);
	}
}

void UQPPointDamageType::ProcessDamage(const FHitResult& hitResult, AController* instigator, AActor* damageCauser,
	float damageAmount, TArray<AActor*> ignoredActors) const
{
	AActor* const actor = hitResult.GetActor();
	if (IsValid(actor) && !ignoredActors.Contains(actor))
	{
		UGameplayStatics::ApplyPointDamage(
			actor, damageAmount, -hitResult.Normal, hitResult, instigator, damageCauser, GetClass());
		Super::ProcessDamage(hitResult, instigator, damageCauser, damageAmount, ignoredActors);
	}
}

void UQPRadialDamageType::ProcessDamage(const FHitResult& hitResult, AController* instigator, AActor* damageCauser,
	float damageAmount, TArray<AActor*> ignoredActors) const
{
	const AActor* const context = IsValid(damageCauser) ? damageCauser : static_cast<AActor*>(instigator);
	if (!IsValid(context))
	{
		UE_LOG(LogDamage, Error,
			TEXT("%s: Tried to apply damage with no damage causer or instigator, thus not getting a world context. Aborting "
				 "gracefully."),
			*GetClass()->GetName());
		return;
	}
	// Moves the origin away from the surface, which would otherwise block the explosion.
	const FVector origin = hitResult.ImpactPoint + hitResult.ImpactNormal * 10;
	UGameplayStatics::ApplyRadialDamageWithFalloff(context, damageAmount, 0.f, origin, 0.f, mDamageRadius, DamageFalloff,
		GetClass(), ignoredActors, damageCauser, instigator);
	if (DamageImpulse > 0.f && mDamageRadius > 0.f)
	{
		KnockBack(*context->GetWorld(), origin);
	}
	AQPFoliageRemovalSubsystem* const foliage =
		mShouldRemoveFoliage ? AQPFoliageRemovalSubsystem::Get(context->GetWorld()) : nullptr;
	if (foliage)
	{
		foliage->RemoveFoliageWithinRadius(Cast<APlayerController>(instigator), origin, mDamageRadius,
			{UQPFoliageIdentifier_VehicleDestroyable::StaticClass(), UQPFoliageIdentifier_ExplosiveDestroyable::StaticClass(),
				UQPFoliageIdentifier_Pickupable::StaticClass(), UQPFoliageIdentifier_Chainsawable::StaticClass()});
	}
	Super::ProcessDamage(hitResult, instigator, damageCauser, damageAmount, ignoredActors);
}

void UQPRadialDamageType::KnockBack(const UWorld& world, const FVector& origin) const
{
	TArray<FOverlapResult> overlaps;
	world.OverlapMultiByObjectType(overlaps, origin, FQuat::Identity, FCollisionObjectQueryParams(ECC_Pawn),
		FCollisionShape::MakeSphere(mDamageRadius), FCollisionQueryParams(TEXT("KnockBack")));
	TArray<ACharacter*> thrown;
	for (const FOverlapResult& overlap : overlaps)
	{
		ACharacter* const character = Cast<ACharacter>(overlap.GetActor());
		const FVector way = character ? character->GetActorLocation() - origin : FVector::ZeroVector;
		if (IsValid(character) && way.Size() <= mDamageRadius && !thrown.Contains(character))
		{
			thrown.Add(character);
			const double scale = FMath::Pow(way.Size() / mDamageRadius, double(mDamageImpulseFalloff));
			const bool replacesSpeed = bRadialDamageVelChange;
			character->LaunchCharacter(way.GetSafeNormal() * DamageImpulse * scale, replacesSpeed, replacesSpeed);
		}
	}
}
