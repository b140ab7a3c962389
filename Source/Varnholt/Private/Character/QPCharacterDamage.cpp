#include "AkGameplayStatics.h"
#include "Character/QPCharacterAnimInstance.h"
#include "Character/QPCharacterBase.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/SkeletalMeshComponent.h"
#include "Curves/CurveFloat.h"
#include "Engine/DamageEvents.h"
#include "Engine/GameInstance.h"
#include "Engine/World.h"
#include "Equipment/QPDamageType.h"
#include "Equipment/QPHealthComponent.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Framework/QPGameplayEvents.h"
#include "Perception/AISense_Damage.h"
#include "Player/QPPlayerController.h"
#include "SignalrySubsystem.h"
#include "TimerManager.h"
#include "Vehicles/QPVehicle.h"

bool AQPCharacterBase::IsAliveAndWell() const
{
	return !IsValid(mHealthComponent) || !mHealthComponent->IsDead();
}

/** Returns true if the modifier applies to a hit on `bone`. If `mesh` is null, child bones are not included. */
static bool Counts(const FBoneDamageModifier& modifier, UClass* damageType, FName bone, const USkinnedMeshComponent* mesh)
{
	if (modifier.DamageTypesBlackList.Contains(damageType) ||
		(!modifier.DamageTypesWhiteList.IsEmpty() && !modifier.DamageTypesWhiteList.Contains(damageType)))
	{
		return false;
	}
	return modifier.BoneName == bone || (modifier.IncludeChildBones && mesh && mesh->BoneIsChildOf(bone, modifier.BoneName));
}

float AQPCharacterBase::TakeDamage(
	float damage, const FDamageEvent& damageEvent, AController* eventInstigator, AActor* damageCauser)
{
	if (mIgnoredDamageTypes.Contains(damageEvent.DamageTypeClass))
	{
		return 0.f;
	}
	if (Cast<AQPVehicle>(damageCauser))
	{
		damage *= mVehicleDamageMultiplier;
	}
	FHitResult hit;
	FVector impulseDirection;
	damageEvent.GetBestHitInfo(this, GetInstigator(), hit, impulseDirection);
	bool isModified = false;
	for (const FBoneDamageModifier& modifier : mBoneDamageModifiers)
	{
		if (Counts(modifier, damageEvent.DamageTypeClass, hit.BoneName, Cast<USkinnedMeshComponent>(hit.GetComponent())))
		{
			damage = FDamageModifier::Apply(modifier.DamageModifierType, modifier.DamageModifier, damage);
			isModified = true;
		}
	}
	if (!isModified)
	{
		damage *= mNormalDamageMultiplier;
	}

	const float taken = Super::TakeDamage(damage, damageEvent, eventInstigator, damageCauser);
	if (taken > 0.f)
	{
		APawn* const attacker = eventInstigator ? eventInstigator->GetPawn() : nullptr;
		ApplyDamageMomentum(taken, damageEvent, attacker, damageCauser);
		UAISense_Damage::ReportDamageEvent(this, this, attacker, taken, GetActorLocation(), hit.ImpactPoint);
	}
	return taken;
}

void AQPCharacterBase::ApplyDamageMomentum(float damage, const FDamageEvent& damageEvent, APawn* instigator, AActor* causer)
{
	if (mApplyDamageMomentum)
	{
		Super::ApplyDamageMomentum(damage, damageEvent, instigator, causer);
	}
}

float AQPCharacterBase::AdjustDamage(
	AActor* damagedActor, float damage, const UDamageType* damageType, AController* instigatedBy, AActor* damageCauser)
{
	return mHasAdjustDamageOverride ? float(ReceivedAdjustDamage(damage, damageType, instigatedBy, damageCauser)) : damage;
}

// Reactions to damage, on the server and all clients

/** Returns the animation of the third-person body, or null. */
static UQPCharacterAnimInstance* FindAnimation(const AQPCharacterBase& character)
{
	const USkeletalMeshComponent* const body = character.GetMesh3P();
	return Cast<UQPCharacterAnimInstance>(body ? body->GetAnimInstance() : nullptr);
}

void AQPCharacterBase::OnTakeDamage(
	AActor* damagedActor, float damage, const UDamageType* damageType, AController* instigatedBy, AActor* damageCauser)
{
	NotifyOnTakeDamage(damagedActor, damage, damageType, instigatedBy, damageCauser);
	if (UQPCharacterAnimInstance* const animation = FindAnimation(*this))
	{
		animation->OnAnyDamageTaken();
	}
	if (mTakeDamageSound && mHealthComponent->GetCurrentHealth() > 0.f)
	{
		UAkGameplayStatics::PostAkEvent(mTakeDamageSound, this);
	}
}

/** Tells the attacker about the hit. Runs on the server and all clients, but only the server sends the message. */
static void TellAttacker(AQPCharacterBase& character, AController* attacker, AActor* damageCauser, EHitFeedbackType type)
{
	AQPPlayerController* const player = Cast<AQPPlayerController>(attacker);
	if (IsValid(player) && character.HasAuthority())
	{
		player->Client_NotifyHitFeedback(type, damageCauser, &character);
	}
}

void AQPCharacterBase::OnTakePointDamage(AActor* damagedActor, float damage, AController* instigatedBy, FVector hitLocation,
	UPrimitiveComponent* hitComponent, FName boneName, FVector shotFromDirection, const UDamageType* damageType,
	AActor* damageCauser)
{
	NotifyOnTakePointDamage(
		damagedActor, damage, instigatedBy, hitLocation, hitComponent, boneName, shotFromDirection, damageType, damageCauser);
	if (UQPCharacterAnimInstance* const animation = FindAnimation(*this))
	{
		animation->OnPointDamageTaken(shotFromDirection);
	}
	// The last modifier that applies decides whether the hit counts as a weak spot or as armor.
	float change = 0.f;
	for (const FBoneDamageModifier& modifier : mBoneDamageModifiers)
	{
		if (Counts(modifier, damageType ? damageType->GetClass() : nullptr, boneName, GetMesh3P()))
		{
			const bool isFactor = modifier.DamageModifierType == EDamageModifierType::DMT_Multiplicative;
			change = modifier.DamageModifier - (isFactor ? 1.f : 0.f);
		}
	}
	if (change > 0.f)
	{
		NotifyOnWeakspotHit(hitLocation);
		TellAttacker(*this, instigatedBy, damageCauser, EHitFeedbackType::WeakSpot);
	}
	else if (change < 0.f)
	{
		NotifyOnArmorHit(hitLocation);
		TellAttacker(*this, instigatedBy, damageCauser, EHitFeedbackType::Armor);
	}
	else
	{
		NotifyOnNormalHit(hitLocation);
		TellAttacker(*this, instigatedBy, damageCauser, EHitFeedbackType::Normal);
	}
}

void AQPCharacterBase::OnTakeRadialDamage(AActor* damagedActor, float damage, const UDamageType* damageType, FVector origin,
	const FHitResult& hitInfo, AController* instigatedBy, AActor* damageCauser)
{
	NotifyOnTakeRadialDamage(damagedActor, damage, instigatedBy, damageType, damageCauser);
	if (UQPCharacterAnimInstance* const animation = FindAnimation(*this))
	{
		animation->OnRadialDamageTaken();
	}
	NotifyOnNormalHit(origin);
	TellAttacker(*this, instigatedBy, damageCauser, EHitFeedbackType::Normal);
}

void AQPCharacterBase::Landed(const FHitResult& hit)
{
	Super::Landed(hit);
	if (!hit.GetComponent() || !hit.GetComponent()->ComponentHasTag(UQPBlueprintFunctionLibrary::GetComponentFlagSoftLanding()))
	{
		CheckFallDamage(float(GetVelocity().Z));
	}
}

int32 AQPCharacterBase::CalculateFallDamage_Implementation(float velocityZ) const
{
	const UCurveFloat* const curve = mFallDamageCurveOverride ? mFallDamageCurveOverride : mFallDamageCurve;
	return curve ? int32(curve->GetFloatValue(FMath::Abs(velocityZ))) : 0;
}

void AQPCharacterBase::CheckFallDamage(float velocityZ)
{
	const bool isPlayer = IsA<AQPCharacterPlayer>();
	const int32 damage = HasAuthority() && mFallDamageDamageType ? CalculateFallDamage(velocityZ) : 0;
	// A player's character takes no damage while no player controls it, because nobody could have prevented the fall.
	if (damage <= 0 || (isPlayer && !IsPossessed()))
	{
		return;
	}
	if (isPlayer && FMath::Abs(mHealthComponent->GetCurrentHealth() - float(damage) - 1.f) <= 0.1f)
	{
		USignalrySubsystem::Tell(
			GetGameInstance(), QPGameplayEvents::SurvivedOn1HPAfterFall, {GetController<APlayerController>()});
	}
	TakeDamage(float(damage), FDamageEvent(mFallDamageDamageType.Get()), nullptr, this);
}

void AQPCharacterBase::Died(AActor* thisActor)
{
	checkf(thisActor == this, TEXT("Character subscribed to another characters death event, code doesn't handle that"));
	// Does not notify a controller that already controls another character. This can happen on a client.
	AQPPlayerController* const player = GetController<AQPPlayerController>();
	if (IsValid(player) && player->GetPawn() == this)
	{
		player->OnControlledCharacterDied(this);
	}
	ReceiveDied();
	mTimeOfDeath = GetWorld()->GetTimeSeconds();
	if (!mKeepBodyAfterDeath)
	{
		ForceNetUpdate();
		SetupDestroyTimer();
	}
}

void AQPCharacterBase::SetupDestroyTimer()
{
	if (HasAuthority())
	{
		GetWorldTimerManager().SetTimer(mDestroyTimerHandle, this, &AQPCharacterBase::CheckIfShouldDestroy,
			FMath::Max(mDeathRemoveCheckTime, UE_KINDA_SMALL_NUMBER), false);
	}
}

void AQPCharacterBase::CheckIfShouldDestroy()
{
	// The character may have been revived since the timer was set.
	if (mKeepBodyAfterDeath || IsAliveAndWell())
	{
		return;
	}
	if (GetWorld()->GetTimeSeconds() - mTimeOfDeath <= mMaxDeathStayTime)
	{
		for (FConstPlayerControllerIterator player = GetWorld()->GetPlayerControllerIterator(); player; ++player)
		{
			FVector eyes;
			FRotator view;
			player->Get()->GetPlayerViewPoint(eyes, view);
			if (FVector::DotProduct(view.Vector(), GetActorLocation() - eyes) > 0)
			{
				SetupDestroyTimer();
				return;
			}
		}
	}
	Destroy();
}
