#include "Character/QPCharacterPlayer.h"
#include "Engine/World.h"
#include "Equipment/Weapons/QPAmmoType.h"
#include "Equipment/Weapons/QPWeapon.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Framework/QPGameplayTags.h"
#include "InputActionValue.h"
#include "Inventory/QPInventoryComponent.h"
#include "Items/QPItemPickup_Spawnable.h"
#include "Player/QPEnhancedInputComponent.h"
#include "TimerManager.h"
#include "VarnholtLog.h"

// Magazine and ammunition types

void AQPWeapon::Equip(AQPCharacterPlayer* character)
{
	Super::Equip(character);
	CreateMagazineMeshes();
	if (HasAuthority())
	{
		ChooseAmmoClasses();
		FlushItemState();
		const bool isOtherKind =
			!IsValid(mCurrentMagazineObject.Get()) || mCurrentMagazineObject->GetClass() != mCurrentAmmunitionClass.Get();
		if (mCurrentAmmunitionClass && isOtherKind)
		{
			InitializeMagazineObject();
		}
		if (IsValid(mCurrentMagazineObject.Get()))
		{
			mCurrentMagazineObject->InitializeAmmoType(this, false);
		}
	}
	else
	{
		OnRep_CurrentMagazineObject(nullptr);
	}
	UpdateMagazineMeshes();
	ShowMagazine(HasAmmunition(), false);
	if (!HasAuthority() && (GetIsReloading() || GetIsFiring()))
	{
		// Does not call SetRestingState, because the weapon was firing or reloading when this player joined.
		if (GetIsFiring())
		{
			Multicast_BeginPrimaryFire_Implementation();
		}
		return;
	}
	SetRestingState();
	if (HasAuthority())
	{
		if (Exchange(mWasReloading, false) && CanReload())
		{
			Multicast_Reload();
		}
		TryAutoReload();
	}
}

void AQPWeapon::ChooseAmmoClasses()
{
	if (mAllowedAmmoClasses.Num() <= 1)
	{
		mDesiredAmmoClass = mAllowedAmmoClasses.IsEmpty() ? nullptr : mAllowedAmmoClasses[0];
		mCurrentAmmunitionClass = mDesiredAmmoClass;
		return;
	}
	if (mCurrentAmmunitionClass && (!mDesiredAmmoClass || GetSpareAmmunition(mDesiredAmmoClass) == 0))
	{
		SetDesiredAmmoClass(mCurrentAmmunitionClass);
	}
	if (!mCurrentAmmunitionClass)
	{
		CycleDesiredAmmunitionType();
		mCurrentAmmunitionClass = mDesiredAmmoClass;
	}
}

bool AQPWeapon::InitializeMagazineObject()
{
	if (!mCurrentAmmunitionClass)
	{
		UE_LOG(LogEquipment, Error, TEXT("%s Cannot create Ammunition from class that is not valid!"), *GetName());
		return false;
	}
	UQPAmmoType* const previous = mCurrentMagazineObject;
	if (previous)
	{
		RemoveReplicatedSubObject(previous);
	}
	mCurrentMagazineObject = NewObject<UQPAmmoType>(this, mCurrentAmmunitionClass.Get());
	AddReplicatedSubObject(mCurrentMagazineObject);
	OnRep_CurrentMagazineObject(previous);
	if (previous)
	{
		previous->MarkAsGarbage();
	}
	return true;
}

void AQPWeapon::OnRep_CurrentMagazineObject(UQPAmmoType* previous)
{
	if (IsValid(previous))
	{
		previous->AmmoFiredDelegate.RemoveDynamic(this, &AQPWeapon::OnAmmoFired);
		previous->OnAmmoTypeEjected();
		SetMagazineMeshMaterials(mEjectMagazineMesh, previous);
	}
	if (IsValid(mCurrentMagazineObject.Get()))
	{
		mCurrentMagazineObject->InitializeAmmoType(this, false);
		mCurrentMagazineObject->AmmoFiredDelegate.AddUniqueDynamic(this, &AQPWeapon::OnAmmoFired);
		SetMagazineMeshMaterials(mCurrentMagazineMesh, mCurrentMagazineObject);
		OnCurrentAmmoTypeChanged(mCurrentMagazineObject);
		mCurrentDispersion = mCurrentMagazineObject->GetRestingDispersion();
	}
}

int32 AQPWeapon::GetMagSize() const
{
	const UQPAmmoType* const ammo = GetDefaultObjectForAmmoType(mCurrentAmmunitionClass);
	return ammo ? ammo->GetMagazineSize() : -1;
}

UQPAmmoType* AQPWeapon::GetDefaultObjectForAmmoType(TSubclassOf<UQPAmmoType> ammoClass)
{
	return ammoClass ? ammoClass.GetDefaultObject() : nullptr;
}

UQPInventoryComponent* AQPWeapon::GetOwnersInventoryComponent() const
{
	const AQPCharacterPlayer* const character = Cast<AQPCharacterPlayer>(GetOwner());
	return character ? character->GetInventory() : nullptr;
}

int32 AQPWeapon::GetSpareAmmunition(TSubclassOf<UQPAmmoType> ammoClass) const
{
	if (!ammoClass)
	{
		UE_LOG(LogTemp, Warning, TEXT("[%s] Trying to check spare ammunitions without any mAmmunitionClass set"), *GetName());
		return 0;
	}
	const UQPInventoryComponent* const pockets = GetOwnersInventoryComponent();
	return pockets ? pockets->GetNumItems(ammoClass.Get()) : 0;
}

// Ammunition type for the next reload

void AQPWeapon::SetDesiredAmmoClass(TSubclassOf<UQPAmmoType> ammoClass)
{
	if (!HasAuthority())
	{
		Server_SetDesiredAmmoClass(ammoClass);
	}
	if (!ammoClass || mAllowedAmmoClasses.Contains(ammoClass))
	{
		mDesiredAmmoClass = ammoClass;
	}
	else
	{
		UE_LOG(LogEquipment, Error, TEXT("%s does not take %s."), *GetName(), *ammoClass->GetName());
		mDesiredAmmoClass = mCurrentAmmunitionClass;
	}
}

void AQPWeapon::Server_SetDesiredAmmoClass_Implementation(TSubclassOf<UQPAmmoType> ammoClass)
{
	SetDesiredAmmoClass(ammoClass);
}

void AQPWeapon::CycleDesiredAmmunitionType()
{
	if (!HasAuthority())
	{
		Server_CycleDesiredAmmunitionType();
		return;
	}
	if (!GetOwnersInventoryComponent())
	{
		return;
	}
	const TArray<TSubclassOf<UQPAmmoType>> carried = mAllowedAmmoClasses.FilterByPredicate(
		[this](const TSubclassOf<UQPAmmoType>& type) { return GetSpareAmmunition(type) > 0; });
	if (carried.IsEmpty())
	{
		mDesiredAmmoClass = mAllowedAmmoClasses.IsEmpty() ? nullptr : mAllowedAmmoClasses[0];
		return;
	}
	SetDesiredAmmoClass(carried[(carried.IndexOfByKey(mDesiredAmmoClass) + 1) % carried.Num()]);
}

void AQPWeapon::Server_CycleDesiredAmmunitionType_Implementation()
{
	CycleDesiredAmmunitionType();
}

// Reload key: a short press reloads. While it is held, a menu may offer the types of ammunition.

void AQPWeapon::AddEquipmentActionBindings()
{
	Super::AddEquipmentActionBindings();
	if (UQPEnhancedInputComponent* const input = Cast<UQPEnhancedInputComponent>(InputComponent.Get()))
	{
		for (const ETriggerEvent event : {ETriggerEvent::Triggered, ETriggerEvent::Completed})
		{
			input->BindActionByTag(FQPGameplayTags::Input.Equipment_Reload, event, this, &AQPWeapon::Input_Reload);
		}
	}
}

void AQPWeapon::Input_Reload(const FInputActionValue& actionValue)
{
	if (GetIsReloading())
	{
		return;
	}
	if (actionValue.IsNonZero())
	{
		mAmmoSwitchUsedRadialMenu = false;
		mOnAmmoCyclingPressed.Broadcast();
		return;
	}
	mOnAmmoCyclingReleased.Broadcast();
	if (!Exchange(mAmmoSwitchUsedRadialMenu, false))
	{
		Reload();
	}
}

bool AQPWeapon::CanReload() const
{
	const AQPCharacterPlayer* const character = Cast<AQPCharacterPlayer>(GetOwner());
	return character && character->IsAliveAndWell() && mDesiredAmmoClass &&
		   !GetWorldTimerManager().IsTimerPending(mAutoReloadTimerHandle) && GetSpareAmmunition(mDesiredAmmoClass) > 0;
}

float AQPWeapon::GetReloadTimeLeft() const
{
	return GetWorldTimerManager().GetTimerRemaining(mReloadTimerHandle);
}

void AQPWeapon::TryAutoReload()
{
	if (mWeaponState == EWeaponState::EWS_NeedReload && mAutomaticallyReload && CanReload())
	{
		GetWorldTimerManager().SetTimer(
			mAutoReloadTimerHandle, this, &AQPWeapon::Reload, FMath::Max(mAutoReloadDelay, UE_KINDA_SMALL_NUMBER));
	}
}

void AQPWeapon::Reload()
{
	if (!GetIsReloading())
	{
		GetWorldTimerManager().ClearTimer(mAutoReloadTimerHandle);
		Server_Reload();
	}
}

void AQPWeapon::Server_Reload_Implementation()
{
	const bool isFull = IsValid(mCurrentMagazineObject.Get()) && mCurrentAmmoCount >= mCurrentMagazineObject->GetMagazineSize() &&
						mDesiredAmmoClass == mCurrentAmmunitionClass;
	if (IsEquipped() && !GetIsReloading() && !isFull && CanReload())
	{
		Multicast_Reload();
	}
}

void AQPWeapon::Multicast_Reload_Implementation()
{
	if (!IsEquipped())
	{
		return;
	}
	GetWorldTimerManager().ClearTimer(mAutoReloadTimerHandle);
	GetWorldTimerManager().ClearTimer(mRefireTimerHandle);
	mHasBegunToFire = mHasUnseenShot = false;
	const bool hadAmmunition = HasAmmunition();
	SetMagazineMeshMaterials(mEjectMagazineMesh, mCurrentMagazineObject);
	if (HasAuthority())
	{
		const bool isOtherKind = mDesiredAmmoClass != mCurrentAmmunitionClass;
		if (isOtherKind)
		{
			EjectMagazine();
		}
		if ((isOtherKind || !IsValid(mCurrentMagazineObject.Get())) && !InitializeMagazineObject())
		{
			UE_LOG(LogEquipment, Error,
				TEXT("%s: Error happened when creating Ammo Type object. Please check that the provided classes are valid."),
				*GetName());
			return;
		}
		const float time = mReloadTime * mCurrentMagazineObject->GetReloadTimeMultiplier();
		GetWorldTimerManager().SetTimer(mReloadTimerHandle, this, &AQPWeapon::ActualReload, FMath::Max(time, UE_SMALL_NUMBER));
	}
	else
	{
		// After an interrupted connection, this call may arrive later than the state at the end of the reload.
		constexpr float MaxLatency = 1.f;
		GetWorldTimerManager().SetTimer(
			mEndReloadTimerHandle, this, &AQPWeapon::EndShownReload, GetLongestReloadTime() + MaxLatency);
	}
	ShowMagazine(false, true);
	SetWeaponState(EWeaponState::EWS_Reloading);
	PlayReloadEffects(hadAmmunition);
}

float AQPWeapon::GetLongestReloadTime() const
{
	float multiplier = 1.f;
	for (const TSubclassOf<UQPAmmoType>& type : mAllowedAmmoClasses)
	{
		const UQPAmmoType* const ammo = GetDefaultObjectForAmmoType(type);
		multiplier = ammo ? FMath::Max(multiplier, ammo->GetReloadTimeMultiplier()) : multiplier;
	}
	return mReloadTime * multiplier;
}

void AQPWeapon::EndShownReload()
{
	if (GetIsReloading())
	{
		SetRestingState();
		ShowMagazine(HasAmmunition(), false);
	}
}

void AQPWeapon::EjectMagazine()
{
	UQPInventoryComponent* const pockets = GetOwnersInventoryComponent();
	const int32 count = mCurrentAmmunitionClass ? mCurrentAmmoCount : 0;
	if (count > 0)
	{
		const int32 returned = pockets->AddStack(FInventoryStack(count, mCurrentAmmunitionClass.Get()), true);
		if (returned < count)
		{
			// Drops the rest in front of the owner, because the inventory is full.
			constexpr float Distance = 100.f;
			const FInventoryStack rest(count - returned, mCurrentAmmunitionClass.Get());
			FVector place = GetOwner()->GetActorLocation();
			FRotator rotation = FRotator::ZeroRotator;
			AQPItemPickup_Spawnable::FindGroundLocationInfrontOfActor(GetOwner(), Distance, rest, place, rotation);
			AQPItemPickup_Spawnable::AddItemToWorldStackAtLocation(pockets, rest, place, rotation);
		}
	}
	mCurrentAmmunitionClass = mDesiredAmmoClass;
	mCurrentAmmoCount = 0;
	FlushItemState();
}

int32 AQPWeapon::GetReloadTarget(int32 numSpare) const
{
	/** Chance that the magazine gets 69 or 420 rounds as a joke, if the player carries that many. */
	constexpr float OddChance = 33.f / 32768;
	const int32 size = mCurrentMagazineObject ? mCurrentMagazineObject->GetMagazineSize() : 0;
	const int32 oddSize = size > 69 ? 420 : 69;
	const bool isOdd = size > 1 && numSpare >= oddSize - mCurrentAmmoCount && FMath::FRand() < OddChance;
	return isOdd ? FMath::Max(oddSize, size) : size;
}

void AQPWeapon::ActualReload()
{
	UQPInventoryComponent* const pockets = GetOwnersInventoryComponent();
	if (!pockets)
	{
		SetRestingState();
		return;
	}
	const int32 spare = GetSpareAmmunition(mCurrentAmmunitionClass);
	const int32 amount = FMath::Min(spare, GetReloadTarget(spare) - mCurrentAmmoCount);
	if (amount > 0)
	{
		mCurrentAmmoCount += amount;
		FlushItemState();
		pockets->Remove(mCurrentAmmunitionClass.Get(), amount);
	}
	// The magazine may still be empty, because the ammunition may have been removed from the inventory during the reload.
	SetRestingState();
	UpdateMagazineMeshes();
	ShowMagazine(HasAmmunition(), false);
}

FQPDynamicStruct AQPWeapon::SaveToItemState_Implementation() const
{
	if (!mCurrentAmmunitionClass || !HasAmmunition())
	{
		return FQPDynamicStruct();
	}
	return UQPBlueprintFunctionLibrary::MakeDynamicStruct(FQPWeaponItemState{mCurrentAmmoCount, mCurrentAmmunitionClass});
}

void AQPWeapon::LoadFromItemState_Implementation(const FQPDynamicStruct& itemState)
{
	FQPWeaponItemState state;
	if (!UQPBlueprintFunctionLibrary::BreakDynamicStruct(itemState, state))
	{
		return;
	}
	mCurrentAmmunitionClass = state.CurrentAmmunitionClass;
	mCurrentAmmoCount = FMath::Max(state.CurrentAmmoCount, 0);
	if (IsEquipped())
	{
		SetRestingState();
	}
}

void AQPWeapon::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	Super::PostLoadGame_Implementation(saveVersion, gameVersion);
	mWasReloading = mWeaponState == EWeaponState::EWS_Reloading;
	mWeaponState = EWeaponState::EWS_Unequipped;
}
