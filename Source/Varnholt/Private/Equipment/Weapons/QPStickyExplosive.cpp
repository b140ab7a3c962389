#include "Equipment/Weapons/QPStickyExplosive.h"

#include "GameFramework/RotatingMovementComponent.h"
#include "Net/Replication.h"

AQPStickyExplosive::AQPStickyExplosive()
{
	mRotatingMovementComp = CreateDefaultSubobject<URotatingMovementComponent>(TEXT("RotatingMovementComponent"));
	mRotatingMovementComp->SetActive(true);
	mRotatingMovementComp->SetAutoActivate(true);
	mShouldAttachOnImpact = true;
}

void AQPStickyExplosive::PostInitProperties()
{
	Super::PostInitProperties();
	// Not in the constructor, because the class default would replace the value, and all explosives would rotate in the same way. Keeps a
	// rotation that content has set for its class.
	if (!IsTemplate() && mThrowRotation.IsZero())
	{
		mThrowRotation = FRotator(FMath::FRandRange(-420., -100.), FMath::FRandRange(-95., 95.), FMath::FRandRange(-240., -60.));
	}
}

void AQPStickyExplosive::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPStickyExplosive, mDetonateIn);
}

void AQPStickyExplosive::OnImpact_Native(const FHitResult& hitResult)
{
	mRotatingMovementComp->SetActive(false);
	const float timeLeft = GetLifeSpan();
	Super::OnImpact_Native(hitResult);
	if (mDetonateIn > 0.f)
	{
		// Continues the countdown to the explosion, because the parent function has replaced the life span.
		SetLifeSpan(FMath::Max(timeLeft, AtOnce));
	}
}

void AQPStickyExplosive::SetToDetonate(float seconds)
{
	if (HasAuthority())
	{
		mDetonateIn = FMath::Max(seconds, AtOnce);
		SetLifeSpan(mDetonateIn);
		ForceNetUpdate();
	}
}

void AQPStickyExplosive::OnRep_DetonateIn()
{
	SetLifeSpan(FMath::Max(mDetonateIn, AtOnce));
}

float AQPStickyExplosive::TakeDamage(
	float amount, const FDamageEvent& damageEvent, AController* eventInstigator, AActor* damageCauser)
{
	const float taken = Super::TakeDamage(amount, damageEvent, eventInstigator, damageCauser);
	if (taken > 0.f && mProjectileCurrentHealth <= 0.f)
	{
		SetToDetonate(0.f);
	}
	return taken;
}
