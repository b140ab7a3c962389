#include "Environment/QPSporeFlower.h"

#include "Engine/DamageEvents.h"
#include "Equipment/QPDamageType.h"
#include "Framework/QPBlueprintFunctionLibrary.h"

void AQPSporeFlower::BeginPlay()
{
	Super::BeginPlay();
	UQPBlueprintFunctionLibrary::AddStaticSignificance(this, this);
}

void AQPSporeFlower::EndPlay(const EEndPlayReason::Type reason)
{
	UQPBlueprintFunctionLibrary::RemoveStaticSignificance(this, this);
	Super::EndPlay(reason);
}

float AQPSporeFlower::TakeDamage(float damage, const FDamageEvent& damageEvent, AController* instigator, AActor* damageCauser)
{
	const UQPDamageType* const type = Cast<UQPDamageType>(damageEvent.DamageTypeClass.GetDefaultObject());
	if (!type || !type->mShouldDamageDestructible)
	{
		return 0.f;
	}
	if (mDeathTime <= 0.f)
	{
		Destroy();
	}
	else if (GetLifeSpan() <= 0.f)
	{
		SetLifeSpan(mDeathTime);
		OnDied();
	}
	return Super::TakeDamage(damage, damageEvent, instigator, damageCauser);
}

bool AQPSporeFlower::ActorShouldTriggerFlower(const AActor* actor) const
{
	return IsValid(actor) && mTriggerActorClasses.ContainsByPredicate(
								 [actor](const TSubclassOf<AActor>& type) { return type && actor->IsA(type.Get()); });
}
