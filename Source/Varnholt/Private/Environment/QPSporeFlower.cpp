#include "Environment/QPSporeFlower.h"

#include "Engine/DamageEvents.h"
#include "Equipment/QPDamageType.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Net/Replication.h"

void AQPSporeFlower::BeginPlay()
{
	Super::BeginPlay();
	UQPBlueprintFunctionLibrary::AddStaticSignificance(this, this);
	if (mIsDying && HasAuthority())
	{
		// The plant was dying when the game was saved
		Die();
	}
}

void AQPSporeFlower::EndPlay(const EEndPlayReason::Type reason)
{
	UQPBlueprintFunctionLibrary::RemoveStaticSignificance(this, this);
	Super::EndPlay(reason);
}

void AQPSporeFlower::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPSporeFlower, mIsDying);
}

void AQPSporeFlower::Die()
{
	FlushNetDormancy();
	mIsDying = true;
	SetLifeSpan(mDeathTime);
	OnDied();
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
	else if (!mIsDying)
	{
		Die();
	}
	return Super::TakeDamage(damage, damageEvent, instigator, damageCauser);
}

bool AQPSporeFlower::ActorShouldTriggerFlower(const AActor* actor) const
{
	return IsValid(actor) && mTriggerActorClasses.ContainsByPredicate(
								 [actor](const TSubclassOf<AActor>& type) { return type && actor->IsA(type.Get()); });
}
