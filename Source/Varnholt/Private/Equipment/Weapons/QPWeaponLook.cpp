#include "AkGameplayStatics.h"
#include "Animation/AnimInstance.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/SkeletalMeshComponent.h"
#include "Equipment/Weapons/QPAmmoType.h"
#include "Equipment/Weapons/QPWeapon.h"
#include "Kismet/GameplayStatics.h"
#include "Materials/MaterialInstance.h"
#include "VarnholtLog.h"

void AQPWeapon::CreateMagazineMeshes()
{
	if (GetNetMode() == NM_DedicatedServer)
	{
		return;
	}
	for (TObjectPtr<USkeletalMeshComponent>* const magazine : {&mCurrentMagazineMesh, &mEjectMagazineMesh})
	{
		if (!*magazine)
		{
			*magazine = NewObject<USkeletalMeshComponent>(this);
			(*magazine)->SetHiddenInGame(true);
			(*magazine)->SetCollisionProfileName(TEXT("NoCollision"));
			(*magazine)->RegisterComponent();
		}
	}
	UpdateMagazineMeshAttachment();
}

void AQPWeapon::UpdateMagazineMeshAttachment()
{
	const AQPCharacterPlayer* const character = GetPlayerCharacter();
	USkeletalMeshComponent* const parent = mAttachMagazineToPlayer && character ? character->GetMainMesh() : mWeaponMesh.Get();
	if (parent && mCurrentMagazineMesh && mEjectMagazineMesh)
	{
		mCurrentMagazineMesh->AttachToComponent(
			parent, FAttachmentTransformRules::SnapToTargetIncludingScale, mCurrentMagazineBoneName);
		mEjectMagazineMesh->AttachToComponent(
			parent, FAttachmentTransformRules::SnapToTargetIncludingScale, mEjectMagazineBoneName);
	}
}

void AQPWeapon::SetMagazineMeshMaterials(USkeletalMeshComponent* mesh, const UQPAmmoType* ammoType) const
{
	if (!mesh || !IsValid(ammoType))
	{
		return;
	}
	mesh->SetSkeletalMesh(ammoType->GetMagazineMesh(), false);
	mesh->SetAnimInstanceClass(ammoType->GetMagazineAnimClass().Get());
	const bool isFirstPerson = GetInstigatorCameraMode() == ECameraMode::ECM_FirstPerson;
	const TArray<TObjectPtr<UMaterialInstance>>& own = ammoType->GetMagazineMaterials1p();
	const TArray<FSkeletalMaterial>& others = ammoType->GetMagazineMaterials();
	for (int32 slot = 0; slot < (isFirstPerson ? own.Num() : others.Num()); ++slot)
	{
		mesh->SetMaterial(slot, isFirstPerson ? own[slot].Get() : others[slot].MaterialInterface.Get());
	}
}

void AQPWeapon::UpdateMagazineMeshes() const
{
	SetMagazineMeshMaterials(mEjectMagazineMesh, mCurrentMagazineObject);
	SetMagazineMeshMaterials(mCurrentMagazineMesh, mCurrentMagazineObject);
}

void AQPWeapon::ShowMagazine(bool isLoaded, bool isEjected) const
{
	if (mCurrentMagazineMesh && mEjectMagazineMesh)
	{
		mCurrentMagazineMesh->SetHiddenInGame(!isLoaded);
		mEjectMagazineMesh->SetHiddenInGame(!isEjected);
	}
}

void AQPWeapon::OnCameraModeChanged_Implementation(ECameraMode newCameraMode)
{
	Super::OnCameraModeChanged_Implementation(newCameraMode);
	if (mAttachMagazineToPlayer)
	{
		UpdateMagazineMeshAttachment();
	}
	UpdateMagazineMeshes();
}

FVector AQPWeapon::GetWeaponMeshSocketLocation_Implementation(FName socketName) const
{
	UE_LOG(LogGame, Error,
		TEXT("Trying to get socket location \"%s\" from weapon \"%s\" but weapon does not override GetMeshSocketLocation."),
		*socketName.ToString(), *GetName());
	return FVector::ZeroVector;
}

void AQPWeapon::Multicast_PlayFireEffect_Implementation(UQPAmmoType* ammoType)
{
	PlayFireEffect(ammoType);
}

void AQPWeapon::PlayFireEffect_Implementation(UQPAmmoType* ammoType)
{
	if (!IsValid(ammoType))
	{
		UE_LOG(LogEquipment, Error, TEXT("%s tried to play fire effect but ammo type object wasn't valid for class %s"),
			*GetNameSafe(mCurrentAmmunitionClass.Get()), *GetName());
		return;
	}
	if (!IsValid(mWeaponMesh.Get()))
	{
		return;
	}
	UGameplayStatics::SpawnEmitterAttached(ammoType->GetMuzzleFlashVFX(), mWeaponMesh, mMuzzleSocketName, FVector::ZeroVector,
		FRotator::ZeroRotator, ammoType->GetMuzzleFlashScale(), EAttachLocation::SnapToTargetIncludingScale);
	const bool hasOwnSounds = IsLocalInstigator() && !ammoType->GetFiringSounds1P().IsEmpty();
	for (UAkAudioEvent* const sound : hasOwnSounds ? ammoType->GetFiringSounds1P() : ammoType->GetFiringSounds())
	{
		UAkGameplayStatics::PostEventAttached(sound, mWeaponMesh, mMuzzleSocketName);
	}
}

void AQPWeapon::PlayReloadEffects_Implementation(bool hadAmmunition)
{
	if (mReloadSound)
	{
		UAkGameplayStatics::PostAkEvent(mReloadSound, this, 0, FOnAkPostEventCallback(), true);
	}
}
