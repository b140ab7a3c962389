#include "Equipment/Weapons/QPChargedWeapon.h"

#include "Character/QPCharacterPlayer.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "Equipment/Weapons/QPAmmoType.h"
#include "Equipment/Weapons/QPAmmoTypeProjectile.h"
#include "Equipment/Weapons/QPProjectile.h"
#include "Equipment/Weapons/QPProjectileMovementComponent.h"
#include "Framework/CollisionChannels.h"

AQPChargedWeapon::AQPChargedWeapon()
{
	mDefaultEquipmentActions |= EDefaultEquipmentAction::SecondaryFire;
	mAutoReloadDelay = 1.f;
}

void AQPChargedWeapon::Equip(AQPCharacterPlayer* character)
{
	Super::Equip(character);
	mDispensedProjectiles.RemoveAll([](const AQPProjectile* thrown) { return !IsValid(thrown); });
	if (HasAuthority())
	{
		FindOwnProjectiles();
	}
}

/** Finds the player's earlier projectiles, because the weapon's list is lost when it is put away or replaced. */
void AQPChargedWeapon::FindOwnProjectiles()
{
	const AQPCharacterPlayer& player = *GetPlayerCharacter();
	for (AQPProjectile* const thrown : TActorRange<AQPProjectile>(GetWorld()))
	{
		const UQPAmmoType* const ammo = thrown->GetSourceAmmoDescriptor();
		if (ammo && thrown->IsFrom(player) && ammo->GetClass() == GetCurrentAmmunitionClass())
		{
			mDispensedProjectiles.AddUnique(thrown);
		}
	}
}

void AQPChargedWeapon::UnEquip()
{
	if (GetIsFiring())
	{
		EndPrimaryFire();
	}
	mDispensedProjectiles.RemoveAll([](const AQPProjectile* thrown) { return !IsValid(thrown); });
	mPressTimestamp = -1.;
	mNumThrowsDue = 0;
	Super::UnEquip();
}

void AQPChargedWeapon::DisableEquipment()
{
	Super::DisableEquipment();
	if (HasAuthority())
	{
		// Cancels the throws that the player has begun, because they cannot be completed without the equipment.
		mNumThrowsDue = 0;
		Multicast_ResetPressTimestamp();
	}
}

bool AQPChargedWeapon::IsEquipmentMontageTagAllowed_Implementation(FName montageTag) const
{
	constexpr float Medium = 0.3f;
	constexpr float Full = 0.8f;
	const float charge = GetChargePct();
	if (montageTag == TEXT("LowCharged"))
	{
		return charge < Medium;
	}
	if (montageTag == TEXT("MediumCharged"))
	{
		return charge >= Medium && charge < Full;
	}
	return montageTag == TEXT("FullyCharged") ? charge >= Full : Super::IsEquipmentMontageTagAllowed_Implementation(montageTag);
}

float AQPChargedWeapon::GetChargePct() const
{
	if (mPressTimestamp < 0.)
	{
		return 0.f;
	}
	const float time = float(GetWorld()->TimeSince(mPressTimestamp));
	return mMaxChargeTime > 0.f ? FMath::Clamp(time / mMaxChargeTime, 0.f, 1.f) : 1.f;
}

bool AQPChargedWeapon::HasCooledDown() const
{
	return mLastReleaseTime <= 0. || GetWorld()->TimeSince(mLastReleaseTime) > mReleaseCooldown;
}

void AQPChargedWeapon::HandleDefaultEquipmentActionEvent(EDefaultEquipmentAction action, EDefaultEquipmentActionEvent actionEvent)
{
	Super::HandleDefaultEquipmentActionEvent(action, actionEvent);
	// Only the server reacts to the key press. Its multicast call also reaches the player's computer.
	if (action == EDefaultEquipmentAction::SecondaryFire && actionEvent == EDefaultEquipmentActionEvent::Pressed &&
		HasAuthority())
	{
		Multicast_SecondaryFirePressed();
	}
}

void AQPChargedWeapon::Multicast_BeginPrimaryFire_Implementation()
{
	if (GetIsReloading() || !HasCooledDown())
	{
		return;
	}
	if (CanFire())
	{
		constexpr int32 MostThrowsDue = 2;
		mEarlierCharge = mNumThrowsDue > 0 ? FMath::Max(mEarlierCharge, GetChargePct()) : 0.f;
		SetWeaponState(EWeaponState::EWS_Firing);
		mIsFirePressed = true;
		mPressTimestamp = GetWorld()->GetTimeSeconds();
		mNumThrowsDue = FMath::Min(mNumThrowsDue + 1, MostThrowsDue);
		OnPrimaryFireStarted();
	}
	else if (HasAuthority() && GetWeaponState() == EWeaponState::EWS_NeedReload && CanReload())
	{
		Reload();
	}
}

void AQPChargedWeapon::EndPrimaryFire()
{
	// Checks mIsFirePressed instead of the weapon state, because the state is replicated and may already have changed on a client.
	if (!Exchange(mIsFirePressed, false) || GetIsReloading())
	{
		return;
	}
	SetRestingState();
	PlayFireReleasedEffects();
	mLastReleaseTime = GetWorld()->GetTimeSeconds();
	OnPrimaryFireEnded();
}

void AQPChargedWeapon::UpdateDispersion(float deltaSeconds)
{
	const UQPAmmoType* const magazine = GetAmmoTypeDescriptor();
	if (const float charge = GetChargePct(); charge > 0.f && IsValid(magazine))
	{
		mCurrentDispersion = FMath::Lerp(magazine->GetRestingDispersion(), magazine->GetFiringDispersion(), charge);
	}
	else
	{
		Super::UpdateDispersion(deltaSeconds);
	}
}

int32 AQPChargedWeapon::GetThrowForce(float charge) const
{
	return int32(float(mMaxThrowForce - mMinThrowForce) * charge + float(mMinThrowForce));
}

void AQPChargedWeapon::ExecutePrimaryFire(FVector spawnLocation)
{
	constexpr double InFront = 20;
	if (!IsLocalInstigator())
	{
		return;
	}
	const FRotator aim = GetInstigator() ? GetInstigator()->GetBaseAimRotation() : GetActorRotation();
	SpawnChargedProjectile(FTransform(aim, spawnLocation + aim.Vector() * InFront), GetThrowForce(GetChargePct()));
	if (HasAuthority())
	{
		TryAutoReload();
	}
}

bool AQPChargedWeapon::Server_SpawnChargedProjectile_Validate(const FTransform&, int32)
{
	return true;
}

void AQPChargedWeapon::Server_SpawnChargedProjectile_Implementation(const FTransform& spawnTransform, int32 throwForce)
{
	SpawnChargedProjectile(spawnTransform, throwForce);
	TryAutoReload();
}

/** Returns the wanted location, but not further from the eyes than an arm reaches, and not behind a wall. */
FVector AQPChargedWeapon::FindThrowLocation(const FVector& wanted) const
{
	constexpr double ArmsLength = 150;
	FVector eyes;
	FRotator aim;
	GetInstigator()->GetActorEyesViewPoint(eyes, aim);
	const FVector hand = eyes + (wanted - eyes).GetClampedToMaxSize(ArmsLength);
	FCollisionQueryParams params(TEXT("Throw"), false, GetInstigator());
	params.AddIgnoredActor(this);
	return GetWorld()->LineTraceTestByChannel(eyes, hand, WeaponChannel, params) ? eyes : hand;
}

void AQPChargedWeapon::SpawnChargedProjectile(const FTransform& spawnTransform, int32 throwForce)
{
	if (!HasAuthority())
	{
		Server_SpawnChargedProjectile(spawnTransform, throwForce);
		return;
	}
	if (mNumThrowsDue > 0 && CanFire() && IsValid(GetAmmoTypeDescriptor()))
	{
		// Limits the throw to the server's own charge, apart from a tolerance for different frame times.
		constexpr float Tolerance = 0.05f;
		const int32 most = GetThrowForce(FMath::Min(FMath::Max(mEarlierCharge, GetChargePct()) + Tolerance, 1.f));
		--mNumThrowsDue;
		ConsumeAmmunition();
		mPendingThrowForce = FMath::Clamp(throwForce, FMath::Min(mMinThrowForce, most), FMath::Max(mMinThrowForce, most));
		FireMagazine(FindThrowLocation(spawnTransform.GetLocation()), spawnTransform.Rotator());
	}
	Multicast_ResetPressTimestamp();
}

void AQPChargedWeapon::Multicast_ResetPressTimestamp_Implementation()
{
	// Keeps the time stamp if the next charge has already begun.
	if (!GetIsFiring())
	{
		mPressTimestamp = -1.;
	}
}

void AQPChargedWeapon::OnAmmoFired(AActor* spawnedActor)
{
	AQPProjectile* const thrown = Cast<AQPProjectile>(spawnedActor);
	if (!IsValid(thrown))
	{
		return;
	}
	thrown->SetInitialVelocity(GetOwner()->GetVelocity() + thrown->GetActorForwardVector() * mPendingThrowForce);
	if (mMaxThrowForce != 0)
	{
		thrown->SetAndEnableRotation(float(mPendingThrowForce) / float(mMaxThrowForce));
	}
	mDispensedProjectiles.Add(thrown);
	ApplyDispersion();
	mPendingThrowForce = 0;
}

void AQPChargedWeapon::Multicast_SecondaryFirePressed_Implementation()
{
	if (!GetIsReloading() && !GetIsFiring() && HasCooledDown())
	{
		OnSecondaryFirePressed();
	}
}

void AQPChargedWeapon::ExecuteSecondaryFire()
{
	if (HasAuthority())
	{
		StartChargedProjectileSecondary();
	}
	else if (IsLocalInstigator())
	{
		Server_ExecuteSecondaryFire();
	}
}

void AQPChargedWeapon::Server_ExecuteSecondaryFire_Implementation()
{
	StartChargedProjectileSecondary();
}

void AQPChargedWeapon::Server_StartChargedProjectileSecondary_Implementation()
{
	StartChargedProjectileSecondary();
}

void AQPChargedWeapon::StartChargedProjectileSecondary()
{
	if (!HasAuthority())
	{
		Server_StartChargedProjectileSecondary();
		return;
	}
	if (!IsEquipped())
	{
		return;
	}
	const TArray<TObjectPtr<AQPProjectile>> thrown = MoveTemp(mDispensedProjectiles);
	mDispensedProjectiles.Reset();
	for (int32 index = 0; index < thrown.Num(); ++index)
	{
		if (IsValid(thrown[index].Get()))
		{
			thrown[index]->TriggerSecondaryWithDelay(float(index) * mDelayBetweenSecondaryTriggers);
		}
	}
}
