#include "Equipment/Weapons/QPWeapon.h"

#include "Animation/AnimInstance.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/SkeletalMeshComponent.h"
#include "Engine/World.h"
#include "Equipment/Weapons/QPAmmoType.h"
#include "HAL/IConsoleManager.h"
#include "Net/Replication.h"
#include "Player/QPPlayerController.h"
#include "TimerManager.h"
#include "VarnholtLog.h"

static TAutoConsoleVariable<int32> DebugWeapons(
	TEXT("QPWeapon.Debug"), 0, TEXT("Enable / Disable QPWeapon / Ammo debug information\n"));

AQPWeapon::AQPWeapon()
{
	mEquipmentSlot = EEquipmentSlot::ES_ARMS;
	mDefaultEquipmentActions |= EDefaultEquipmentAction::PrimaryFire;
}

void AQPWeapon::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPWeapon, mWeaponState);
	DOREPLIFETIME(AQPWeapon, mCurrentAmmoCount);
	DOREPLIFETIME(AQPWeapon, mDesiredAmmoClass);
	DOREPLIFETIME(AQPWeapon, mCurrentAmmunitionClass);
	DOREPLIFETIME(AQPWeapon, mCurrentMagazineObject);
}

void AQPWeapon::BeginPlay()
{
	Super::BeginPlay();
	mLastShotTime = GetWorld()->GetTimeSeconds();
	UpdateMagazineMeshes();
}

void AQPWeapon::Tick(float dt)
{
	Super::Tick(dt);
	UpdateDispersion(dt);
}

void AQPWeapon::UnEquip()
{
	FTimerManager& timers = GetWorldTimerManager();
	timers.ClearTimer(mReloadTimerHandle);
	timers.ClearTimer(mEndReloadTimerHandle);
	timers.ClearTimer(mAutoReloadTimerHandle);
	SetWeaponState(EWeaponState::EWS_Unequipped);
	if (UAnimInstance* const animation = mWeaponMesh ? mWeaponMesh->GetAnimInstance() : nullptr)
	{
		constexpr float BlendTime = 0.2f;
		animation->StopAllMontages(BlendTime);
	}
	for (TObjectPtr<USkeletalMeshComponent>* const magazine : {&mCurrentMagazineMesh, &mEjectMagazineMesh})
	{
		if (*magazine)
		{
			(*magazine)->DestroyComponent();
			*magazine = nullptr;
		}
	}
	mIsFirePressed = mHasBegunToFire = mHasUnseenShot = false;
	Super::UnEquip();
}

void AQPWeapon::DisableEquipment()
{
	Super::DisableEquipment();
	if (HasAuthority() && mIsFirePressed)
	{
		Multicast_EndPrimaryFire();
	}
}

bool AQPWeapon::IsEquipmentMontageTagAllowed_Implementation(FName montageTag) const
{
	static const FName Loaded = TEXT("HasAmmunition");
	return montageTag == Loaded ? HasAmmunition() : Super::IsEquipmentMontageTagAllowed_Implementation(montageTag);
}

bool AQPWeapon::CanPickBestUsableActor_Implementation() const
{
	return !GetIsReloading() && !GetIsFiring();
}

void AQPWeapon::SetWeaponState(EWeaponState state)
{
	const EWeaponState previous = Exchange(mWeaponState, state);
	if (previous != state)
	{
		mFiringSince = GetWorld()->GetTimeSeconds();
		ForceNetUpdate();
		mOnWeaponStateChanged.Broadcast(previous, state);
	}
}

void AQPWeapon::SetRestingState()
{
	SetWeaponState(HasAmmunition() ? EWeaponState::EWS_Standby : EWeaponState::EWS_NeedReload);
}

void AQPWeapon::OnRep_WeaponState(EWeaponState previous)
{
	if (previous == EWeaponState::EWS_Reloading)
	{
		ShowMagazine(HasAmmunition(), false);
	}
	mOnWeaponStateChanged.Broadcast(previous, mWeaponState);
}

void AQPWeapon::OnRep_CurrentAmmoCount()
{
	// Corrects the state, because a client that simulates the shots may have counted differently.
	if (mWeaponState == EWeaponState::EWS_Standby || mWeaponState == EWeaponState::EWS_NeedReload)
	{
		// While the key is held, the last shot is still due here if more than half of the interval has passed.
		const double interval = mNextShotTime - mLastShotTime;
		mHasUnseenShot = !HasAmmunition() && (!mIsFirePressed || GetWorld()->TimeSince(mLastShotTime) > interval / 2);
		if (mIsFirePressed)
		{
			ShowUnseenShot();
		}
		SetRestingState();
	}
}

bool AQPWeapon::BlocksSprint() const
{
	/** Maximum network delay in seconds. The server blocks sprinting later than the player's computer. */
	constexpr double MaxLatency = 1.;
	return GetIsFiring() && ShouldBlockSprintWhenFiring() &&
		   (IsLocalInstigator() || GetWorld()->TimeSince(mFiringSince) > MaxLatency);
}

void AQPWeapon::HandleDefaultEquipmentActionEvent(EDefaultEquipmentAction action, EDefaultEquipmentActionEvent actionEvent)
{
	Super::HandleDefaultEquipmentActionEvent(action, actionEvent);
	if (action == EDefaultEquipmentAction::PrimaryFire && HasAuthority())
	{
		actionEvent == EDefaultEquipmentActionEvent::Pressed ? Multicast_BeginPrimaryFire() : Multicast_EndPrimaryFire();
	}
}

bool AQPWeapon::CanFire() const
{
	const AQPCharacterPlayer* const character = IsEquipped() ? Cast<AQPCharacterPlayer>(GetOwner()) : nullptr;
	return HasAmmunition() && character && character->IsAliveAndWell() && character->CanInteractWithEnvironment() &&
		   (character->IsPossessed() || character->IsCinematicControlled());
}

void AQPWeapon::Multicast_BeginPrimaryFire_Implementation()
{
	mIsFirePressed = true;
	if (GetIsReloading())
	{
		return;
	}
	if (CanFire())
	{
		mHasBegunToFire = true;
		SetWeaponState(EWeaponState::EWS_Firing);
		if (GetWorldTimerManager().IsTimerPending(mRefireTimerHandle))
		{
			return;
		}
		if (const float wait = GetTimeToNextShot(); wait > 0.f)
		{
			SetNextShot(GetWorld()->GetTimeSeconds() + wait);
		}
		else
		{
			FireAmmunition(GetWorld()->GetTimeSeconds());
		}
	}
	else if (!HasAuthority())
	{
		ShowUnseenShot();
	}
	else if (mWeaponState == EWeaponState::EWS_NeedReload && CanReload())
	{
		// Only the server decides to reload, because a client's weapon state may be outdated.
		Reload();
	}
}

void AQPWeapon::EndPrimaryFire()
{
	mIsFirePressed = false;
	// Does not check for EWS_Firing, because a client receives the new state before this call.
	if (Exchange(mHasBegunToFire, false) && HasAmmunition() && !GetIsReloading())
	{
		PlayFireReleasedEffects();
	}
	if (!GetIsReloading() && IsEquipped())
	{
		SetRestingState();
	}
}

void AQPWeapon::ConsumeAmmunition()
{
	--mCurrentAmmoCount;
	FlushItemState();
	if (!HasAmmunition())
	{
		SetWeaponState(EWeaponState::EWS_NeedReload);
	}
}

void AQPWeapon::GetAim(FVector& out_location, FRotator& out_rotation) const
{
	const AQPCharacterPlayer* const character = GetInstigatorCharacter();
	const AController* const player = character && character->IsLocallyControlled() ? character->GetController() : nullptr;
	if (player)
	{
		player->GetPlayerViewPoint(out_location, out_rotation);
	}
	else if (character)
	{
		character->GetActorEyesViewPoint(out_location, out_rotation);
	}
	else
	{
		out_location = GetActorLocation();
		out_rotation = GetActorRotation();
	}
}

void AQPWeapon::FireAmmunition(double time)
{
	if (!CanFire())
	{
		SetRestingState();
		PlayFailedToFireEffects();
	}
	else if (IsValid(mCurrentMagazineObject.Get()))
	{
		mLastShotTime = time;
		if (HasAuthority())
		{
			ConsumeAmmunition();
		}
		FireRound();
	}
	if (HasAuthority())
	{
		TryAutoReload();
	}
	if (mIsFirePressed)
	{
		TriggerRefireTimer();
	}
}

void AQPWeapon::FireRound()
{
	FVector location;
	FRotator aim;
	GetAim(location, aim);
	FireMagazine(location, aim);
	ApplyDispersion();
}

void AQPWeapon::ShowUnseenShot()
{
	if (Exchange(mHasUnseenShot, false) && IsValid(mCurrentMagazineObject.Get()))
	{
		FireRound();
	}
}

void AQPWeapon::FireMagazine(const FVector& location, const FRotator& aim)
{
	const FVector direction = aim.Vector();
	const FVector fired = mCurrentMagazineObject->GetFiringTransformIgnoresDispersion()
							  ? direction
							  : FMath::VRandCone(direction, FMath::DegreesToRadians(mCurrentDispersion));
	mCurrentMagazineObject->SetFiringDirection(direction);
	mCurrentMagazineObject->SetFiringTransform(FTransform(fired.ToOrientationQuat(), location));
	mCurrentMagazineObject->FireAmmunition();
}

bool AQPWeapon::GetFireRate(float& out_fireRate) const
{
	if (!IsValid(mCurrentMagazineObject.Get()))
	{
		return true;
	}
	const float times = 1.f + GetNormalizedDispersionValue() * (mCurrentMagazineObject->GetDispersionFireRateMultiplier() - 1.f);
	out_fireRate = mCurrentMagazineObject->GetFireRate() / FMath::Max(times, UE_SMALL_NUMBER);
	return false;
}

float AQPWeapon::GetTimeToNextShot() const
{
	constexpr float Tolerance = 0.01f;
	float interval = 0.f;
	if (!HasAuthority() || GetFireRate(interval))
	{
		return 0.f;
	}
	const float wait = interval - float(GetWorld()->TimeSince(mLastShotTime));
	return wait > Tolerance ? wait : 0.f;
}

void AQPWeapon::TriggerRefireTimer()
{
	float interval = 0.f;
	if (GetFireRate(interval))
	{
		return;
	}
	if (interval > UE_SMALL_NUMBER)
	{
		SetNextShot(mLastShotTime + interval);
	}
	else
	{
		// Without an interval, the weapon fires once per frame.
		const auto fire = [this]
		{
			mNextShotTime = GetWorld()->GetTimeSeconds();
			RefireCheckTimer();
		};
		mRefireTimerHandle = GetWorldTimerManager().SetTimerForNextTick(FTimerDelegate::CreateWeakLambda(this, fire));
	}
}

void AQPWeapon::SetNextShot(double time)
{
	mNextShotTime = time;
	const float wait = FMath::Max(float(time - GetWorld()->GetTimeSeconds()), UE_KINDA_SMALL_NUMBER);
	GetWorldTimerManager().SetTimer(mRefireTimerHandle, this, &AQPWeapon::RefireCheckTimer, wait);
}

void AQPWeapon::RefireCheckTimer()
{
	constexpr double Tolerance = 0.001;
	const double now = GetWorld()->GetTimeSeconds();
	// Several shots may be due in a long frame. Each interval begins when the previous shot was due.
	while (GetIsFiring() && mNextShotTime <= now + Tolerance)
	{
		FireAmmunition(Exchange(mNextShotTime, UE_BIG_NUMBER));
	}
	if (GetIsFiring() && mNextShotTime < UE_BIG_NUMBER)
	{
		SetNextShot(mNextShotTime);
	}
}

static float ClampDispersion(const UQPAmmoType& magazine, float dispersion)
{
	const float resting = magazine.GetRestingDispersion();
	const float firing = magazine.GetFiringDispersion();
	return FMath::Clamp(dispersion, FMath::Min(resting, firing), FMath::Max(resting, firing));
}

void AQPWeapon::ApplyDispersion()
{
	if (IsValid(mCurrentMagazineObject.Get()))
	{
		mCurrentDispersion =
			ClampDispersion(*mCurrentMagazineObject, mCurrentDispersion + mCurrentMagazineObject->GetDispersionPerShot());
	}
}

void AQPWeapon::UpdateDispersion(float deltaSeconds)
{
	const UQPAmmoType* const magazine = mCurrentMagazineObject;
	if (!IsValid(magazine))
	{
		mCurrentDispersion = mDispersionOnNoMagazine;
		return;
	}
	if (GetIsFiring() && mFiringBlocksDispersionReduction)
	{
		return;
	}
	const float resting = magazine->GetRestingDispersion();
	const float time = magazine->GetDispersionRecoveryTime();
	mCurrentDispersion =
		FMath::Abs(time) > UE_SMALL_NUMBER
			? ClampDispersion(*magazine, mCurrentDispersion + (resting - magazine->GetFiringDispersion()) * deltaSeconds / time)
			: resting;
}

float AQPWeapon::GetNormalizedDispersionValue() const
{
	if (!IsValid(mCurrentMagazineObject.Get()))
	{
		UE_LOG(LogEquipment, Error, TEXT("%s - Cannot get Normalized Dispersion Value because magazine object doesn't exist."),
			*GetName());
		return 0.f;
	}
	const double resting = mCurrentMagazineObject->GetRestingDispersion();
	const double firing = mCurrentMagazineObject->GetFiringDispersion();
	return FMath::Abs(firing - resting) > UE_SMALL_NUMBER
			   ? float(FMath::Clamp((mCurrentDispersion - resting) / (firing - resting), 0., 1.))
			   : float(mCurrentDispersion >= firing);
}
