#include "Equipment/QPDamageType.h"

#include "GameFramework/Character.h"
#include "Kismet/GameplayStatics.h"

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
