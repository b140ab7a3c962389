#include "Equipment/QPEquipmentChild.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/SkeletalMeshComponent.h"
#include "Equipment/QPEquipment.h"

AQPEquipmentChild::AQPEquipmentChild()
{
	bReplicates = true;
	bNetUseOwnerRelevancy = true;
	SetHidden(true);
}

void AQPEquipmentChild::Equip(AQPCharacterPlayer* character, AQPEquipment* parentEquipment)
{
	mPlayerCharacter = character;
	mParentEquipment = parentEquipment;
	AttachToPlayer();
}

void AQPEquipmentChild::UnEquip()
{
	DetachFromActor(FDetachmentTransformRules::KeepWorldTransform);
	mPlayerCharacter = nullptr;
	mParentEquipment = nullptr;
	SetEquipmentVisibility(false);
}

void AQPEquipmentChild::OnCameraModeChanged(ECameraMode newCameraMode)
{
	AttachToPlayer();
}

void AQPEquipmentChild::AttachToPlayer()
{
	if (mPlayerCharacter)
	{
		AttachToComponent(mPlayerCharacter->GetMainMesh(), FAttachmentTransformRules::SnapToTargetIncludingScale, mAttachSocket);
	}
}
