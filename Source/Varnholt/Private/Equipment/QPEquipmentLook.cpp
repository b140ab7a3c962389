#include "Animation/AnimInstance.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/SkeletalMeshComponent.h"
#include "Customization/QPPlayerCustomizationDesc.h"
#include "Customization/QPPlayerLook.h"
#include "Engine/World.h"
#include "Equipment/QPEquipment.h"
#include "Equipment/QPEquipmentChild.h"
#include "Materials/MaterialInterface.h"

void AQPEquipment::SetEquipmentVisibility_Implementation(bool visible)
{
	SetActorHiddenInGame(!visible);
	if (mChildEquipment)
	{
		mChildEquipment->SetEquipmentVisibility(visible);
	}
}

void AQPEquipment::OnCameraModeChanged_Implementation(ECameraMode newCameraMode)
{
	AttachToPlayer();
	UpdateMaterialsFromCameraMode();
	if (mChildEquipment)
	{
		mChildEquipment->OnCameraModeChanged(newCameraMode);
	}
}

void AQPEquipment::OnPostCameraModeChanged_Implementation(ECameraMode newCameraMode)
{
	const AQPCharacterPlayer* const character = GetInstigatorCharacter();
	if (m1PAnimClass && character && newCameraMode == ECameraMode::ECM_FirstPerson)
	{
		character->GetMesh1P()->SetAnimInstanceClass(m1PAnimClass);
	}
}

void AQPEquipment::AttachToPlayer()
{
	if (mPlayerCharacter)
	{
		AttachToComponent(mPlayerCharacter->GetMainMesh(), FAttachmentTransformRules::SnapToTargetIncludingScale, mAttachSocket);
	}
}

void AQPEquipment::ApplyPlayerCustomizationData(const FPlayerCustomizationData& customizationData)
{
	QPPlayerLook::SetColors(*this, customizationData.PrimaryColor, customizationData.SecondaryColor);
	const TSubclassOf<UQPPlayerTrinketCustomizationDesc> trinket = customizationData.TrinketCustomizationDesc;
	// SetupTrinketMeshes is also called if a trinket was taken off, to remove its meshes.
	if (Exchange(mHasTrinket, trinket != nullptr) || trinket)
	{
		SetupTrinketMeshes(IsLocalInstigator(), UQPPlayerTrinketCustomizationDesc::GetTrinketChainMesh(trinket),
			UQPPlayerTrinketCustomizationDesc::GetTrinketChainSocketName(trinket),
			UQPPlayerTrinketCustomizationDesc::GetTrinketMesh(trinket),
			UQPPlayerTrinketCustomizationDesc::GetTrinketSocketName(trinket));
	}
	UpdateMaterialsFromCameraMode();
}

void AQPEquipment::UpdateMaterialsFromCameraMode()
{
	const AQPCharacterPlayer* const character = GetInstigatorCharacter();
	if (!GetInstigator() || GetNetMode() == NM_DedicatedServer)
	{
		return;
	}
	const bool isFirstPerson = GetInstigatorCameraMode() == ECameraMode::ECM_FirstPerson;
	TArray<UMaterialInterface*> skin;
	TArray<FName> skinnedComponents;
	if (character)
	{
		skin = QPPlayerLook::FindSkin(character->GetCachedPlayerCustomizationData().EquipmentCustomizationDesc, GetClass(),
			isFirstPerson, skinnedComponents);
	}
	ForEachComponent<UMeshComponent>(false,
		[&](UMeshComponent* mesh)
		{
			const FName name = mesh->GetFName();
			// Restores the original materials first, because the player may now have no skin, or one with fewer materials.
			FFirstPersonMaterialArray plain;
			mMaterialsWithoutSkin.RemoveAndCopyValue(name, plain);
			for (int32 slot = 0; slot < plain.FirstPersonMaterials.Num(); ++slot)
			{
				mesh->SetMaterial(slot, plain.FirstPersonMaterials[slot]);
			}
			if (skinnedComponents.Contains(name))
			{
				TArray<TObjectPtr<UMaterialInterface>>& covered = mMaterialsWithoutSkin.Add(name).FirstPersonMaterials;
				for (int32 slot = 0; slot < skin.Num(); ++slot)
				{
					covered.Add(mesh->GetMaterial(slot));
					mesh->SetMaterial(slot, skin[slot]);
				}
				return;
			}
			const FFirstPersonMaterialArray* const firstPerson = mComponentNameToFirstPersonMaterials.Find(name);
			if (!firstPerson)
			{
				return;
			}
			const TArray<TObjectPtr<UMaterialInterface>>& near = firstPerson->FirstPersonMaterials;
			TArray<TObjectPtr<UMaterialInterface>>& far = mSwappedOutThirdPersonMaterials.FindOrAdd(name).FirstPersonMaterials;
			far.SetNum(near.Num());
			for (int32 slot = 0; slot < near.Num(); ++slot)
			{
				if (!far[slot])
				{
					far[slot] = mesh->GetMaterial(slot);
				}
				mesh->SetMaterial(slot, isFirstPerson ? near[slot] : far[slot]);
			}
		});
}

void AQPEquipment::AddFirstPersonComponentAndMaterialsEntry(FName componentName, const TArray<UMaterialInterface*>& materials)
{
	TArray<TObjectPtr<UMaterialInterface>>& entry =
		mComponentNameToFirstPersonMaterials.FindOrAdd(componentName).FirstPersonMaterials;
	entry.Reset();
	for (UMaterialInterface* const material : materials)
	{
		entry.Add(material);
	}
}
