#include "Equipment/QPHealthComponent.h"

#include "GameFramework/DamageType.h"
#include "Net/Replication.h"
#include "VarnholtLog.h"

/** Damage below this value is ignored. */
static constexpr float SmallestDamage = 0.0001f;

void UQPHealthComponent::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(UQPHealthComponent, mMaxHealth);
	DOREPLIFETIME(UQPHealthComponent, mCurrentHealth);
	DOREPLIFETIME(UQPHealthComponent, mIsDead);
	DOREPLIFETIME(UQPHealthComponent, mDeadlyDamageType);
	DOREPLIFETIME(UQPHealthComponent, mDeadlyDamageCauser);
}

void UQPHealthComponent::OnRegister()
{
	Super::OnRegister();
	if (mCurrentHealth < 0.f)
	{
		mCurrentHealth = mMaxHealth;
	}
}

void UQPHealthComponent::BeginPlay()
{
	Super::BeginPlay();
	GetOwner()->OnTakePointDamage.AddUniqueDynamic(this, &UQPHealthComponent::OnOwnerTakePointDamage);
	GetOwner()->OnTakeRadialDamage.AddUniqueDynamic(this, &UQPHealthComponent::OnOwnerTakeRadialDamage);
	GetOwner()->OnTakeAnyDamage.AddUniqueDynamic(this, &UQPHealthComponent::OnOwnerTakeAnyDamage);
}

void UQPHealthComponent::EndPlay(const EEndPlayReason::Type reason)
{
	GetOwner()->OnTakePointDamage.RemoveDynamic(this, &UQPHealthComponent::OnOwnerTakePointDamage);
	GetOwner()->OnTakeRadialDamage.RemoveDynamic(this, &UQPHealthComponent::OnOwnerTakeRadialDamage);
	GetOwner()->OnTakeAnyDamage.RemoveDynamic(this, &UQPHealthComponent::OnOwnerTakeAnyDamage);
	Super::EndPlay(reason);
}

// Damage. Only OnOwnerTakeAnyDamage reduces the health. The other functions store how the owner was hit.

void UQPHealthComponent::OnOwnerTakePointDamage(AActor*, float, AController*, FVector hitLocation,
	UPrimitiveComponent* hitComponent, FName boneName, FVector shotFromDirection, const UDamageType*, AActor*)
{
	mNextWound.Kind = EQPWoundKind::Point;
	mNextWound.Hit = FHitResult(GetOwner(), hitComponent, hitLocation, -shotFromDirection);
	mNextWound.Hit.BoneName = boneName;
	mNextWound.Source = shotFromDirection;
}

void UQPHealthComponent::OnOwnerTakeRadialDamage(
	AActor*, float, const UDamageType*, FVector origin, const FHitResult& hitInfo, AController*, AActor*)
{
	mNextWound.Kind = EQPWoundKind::Radial;
	mNextWound.Hit = hitInfo;
	mNextWound.Source = origin;
}

void UQPHealthComponent::OnOwnerTakeAnyDamage(
	AActor*, float damage, const UDamageType* damageType, AController* instigatedBy, AActor* damageCauser)
{
	FQPWound wound = Exchange(mNextWound, FQPWound());
	if (!GetOwner()->HasAuthority() || mIsDead || !(damage > 0.f))
	{
		return;
	}
	wound.Damage = damage;
	wound.DamageType = damageType ? damageType->GetClass() : nullptr;
	wound.InstigatedBy = instigatedBy;
	wound.DamageCauser = damageCauser;
	wound.Damage = FMath::Clamp(AdjustDamage(wound), 0.f, mCurrentHealth);
	// AdjustDamage calls listeners. They may have killed the owner, or prevented the damage.
	if (mIsDead || !(wound.Damage >= SmallestDamage))
	{
		return;
	}
	if (wound.Damage >= mCurrentHealth)
	{
		mDeadlyDamageType = wound.DamageType;
		mDeadlyDamageCauser = wound.DamageCauser;
	}
	SetCurrentHealth(mCurrentHealth - wound.Damage);
	if (mCurrentHealth <= 0.f)
	{
		Die();
	}
	else
	{
		Multicast_TakeDamage(wound);
	}
}

float UQPHealthComponent::AdjustDamage(const FQPWound& wound) const
{
	float damage = wound.Damage;
	const TArray<FAdjustDamageDelegate> listeners = mOnAdjustDamage;
	for (int32 index = listeners.Num() - 1; index >= 0; --index)
	{
		if (listeners[index].IsBound())
		{
			damage = listeners[index].Execute(
				GetOwner(), damage, wound.DamageType.GetDefaultObject(), wound.InstigatedBy, wound.DamageCauser);
		}
	}
	for (const FDamageModifier& modifier : mDamageTypeModifiers)
	{
		if (modifier.DamageType && modifier.DamageType == wound.DamageType)
		{
			damage = FDamageModifier::Apply(modifier.DamageModifierType, modifier.DamageModifier, damage);
		}
	}
	return damage;
}

void UQPHealthComponent::Multicast_TakeDamage_Implementation(const FQPWound& wound)
{
	AActor* const owner = GetOwner();
	const UDamageType* const type = wound.DamageType.GetDefaultObject();
	OnTakeAnyDamageDelegate.Broadcast(owner, wound.Damage, type, wound.InstigatedBy, wound.DamageCauser);
	if (wound.Kind == EQPWoundKind::Point)
	{
		OnTakePointDamageDelegate.Broadcast(owner, wound.Damage, wound.InstigatedBy, wound.Hit.ImpactPoint,
			wound.Hit.GetComponent(), wound.Hit.BoneName, wound.Source, type, wound.DamageCauser);
	}
	else if (wound.Kind == EQPWoundKind::Radial)
	{
		OnTakeRadialDamageDelegate.Broadcast(
			owner, wound.Damage, type, wound.Source, wound.Hit, wound.InstigatedBy, wound.DamageCauser);
	}
}

void UQPHealthComponent::AddAdjustDamageListener(const FAdjustDamageDelegate& listener)
{
	mOnAdjustDamage.RemoveAll([](const FAdjustDamageDelegate& known) { return known.IsCompactable(); });
	mOnAdjustDamage.AddUnique(listener);
}

void UQPHealthComponent::AddDamageModifier(const FDamageModifier& modifier)
{
	mDamageTypeModifiers.Add(modifier);
}

void UQPHealthComponent::RemoveDamageModifiersAppliedFromObject(UObject* object)
{
	mDamageTypeModifiers.RemoveAll([object](const FDamageModifier& modifier) { return modifier.AppliedBy == object; });
}

void UQPHealthComponent::SetCurrentHealth(float health)
{
	mCurrentHealth = health;
	OnHealthChangedDelegate.Broadcast(mCurrentHealth);
}

void UQPHealthComponent::Die()
{
	if (!mIsDead)
	{
		mIsDead = true;
		DeathDelegate.Broadcast(GetOwner());
	}
}

void UQPHealthComponent::OnRep_IsDead()
{
	if (mIsDead)
	{
		DeathDelegate.Broadcast(GetOwner());
	}
}

void UQPHealthComponent::Kill()
{
	if (GetOwner()->HasAuthority())
	{
		if (!mIsDead)
		{
			mDeadlyDamageType = nullptr;
			mDeadlyDamageCauser = nullptr;
		}
		SetCurrentHealth(0.f);
		Die();
	}
}

void UQPHealthComponent::Heal(float amount, bool notify)
{
	const float healed = FMath::Min(amount, mMaxHealth - mCurrentHealth);
	if (GetOwner()->HasAuthority() && healed > 0.f)
	{
		SetCurrentHealth(mCurrentHealth + healed);
		if (notify && !mIsDead)
		{
			Multicast_Heal(healed);
		}
	}
}

void UQPHealthComponent::Multicast_Heal_Implementation(float amount)
{
	OnHealDelegate.Broadcast(GetOwner(), amount);
}

void UQPHealthComponent::ResetHealth()
{
	if (GetOwner()->HasAuthority())
	{
		SetCurrentHealth(mMaxHealth);
		mIsDead = false;
	}
}

void UQPHealthComponent::ResetHealthFromDeath()
{
	if (GetOwner()->HasAuthority())
	{
		// At least 1 point, because damage cannot kill an owner who lives without health.
		SetCurrentHealth(FMath::Max(mMaxHealth * mRespawnHealthFactor, 1.f));
		mIsDead = false;
	}
}

void UQPHealthComponent::SetMaxHealth(float maxHealth)
{
	if (!GetOwner()->HasAuthority() || mIsDead)
	{
		return;
	}
	if (FMath::Abs(maxHealth) <= UE_SMALL_NUMBER)
	{
		UE_LOG(LogTemp, Warning, TEXT("%s::SetMaxHealth, Trying to set a zero maximum health, bailing out"),
			*GetOwner()->GetFullName());
		return;
	}
	if (!(maxHealth > 0.f))
	{
		UE_LOG(LogTemp, Warning, TEXT("%s::SetMaxHealth, Trying to set a negative maximum health, bailing out"),
			*GetOwner()->GetFullName());
		return;
	}
	mMaxHealth = maxHealth;
	if (mCurrentHealth > mMaxHealth)
	{
		SetCurrentHealth(mMaxHealth);
	}
}
