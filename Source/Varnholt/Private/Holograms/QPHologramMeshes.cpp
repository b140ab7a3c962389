#include "Animation/AnimInstance.h"
#include "Buildables/QPColoredInstanceMeshProxy.h"
#include "Buildables/QPComponentHelpers.h"
#include "Components/SkeletalMeshComponent.h"
#include "Components/StaticMeshComponent.h"
#include "Holograms/QPHologram.h"
#include "Interface/QPOutlineColor.h"
#include "Materials/MaterialInterface.h"

// Appearance: a preview consists of copies of the building's meshes

void AQPHologram::SetupPreviewMesh(UMeshComponent* mesh)
{
	mesh->SetCollisionProfileName(TEXT("Hologram"));
	mesh->SetCastShadow(false);
	mesh->ComponentTags.AddUnique(HOLOGRAM_MESH_TAG);
}

void AQPHologram::SetupComponents()
{
	TArray<UStaticMeshComponent*> instanceMeshes;
	QPComponentHelpers::DuplicateComponents(
		mBuildClass, RootComponent, FQPComponentDuplicator::CreateUObject(this, &AQPHologram::SetupComponent), &instanceMeshes);
	mGeneratedAbstractComponents.Append(instanceMeshes);
}

USceneComponent* AQPHologram::SetupComponent(
	USceneComponent* attachParent, UActorComponent* componentTemplate, const FName& componentName, const FName& attachSocketName)
{
	const bool isColoredMesh = componentTemplate->IsA<UQPColoredInstanceMeshProxy>();
	const bool isSkeletalMesh = componentTemplate->IsA<USkeletalMeshComponent>();
	const bool isOtherMesh =
		componentTemplate->IsA<UStaticMeshComponent>() && !componentTemplate->ComponentHasTag(TEXT("HologramIgnore"));
	if (!isColoredMesh && !isSkeletalMesh && !isOtherMesh)
	{
		return nullptr;
	}
	UMeshComponent* const mesh =
		DuplicateComponent<UMeshComponent>(attachParent, componentTemplate, componentName, attachSocketName);
	SetupPreviewMesh(mesh);
	if (isColoredMesh)
	{
		CastChecked<UQPColoredInstanceMeshProxy>(mesh)->SetBlockInstancing(true);
	}
	else if (isSkeletalMesh)
	{
		USkeletalMeshComponent* const skeletalMesh = CastChecked<USkeletalMeshComponent>(mesh);
		skeletalMesh->SetSimulatePhysics(false);
		skeletalMesh->SetAnimation(nullptr);
		skeletalMesh->SetAnimInstanceClass(nullptr);
	}
	mesh->RegisterComponent();
	return mesh;
}

USceneComponent* AQPHologram::DuplicateSceneComponent(
	USceneComponent* attachParent, const UActorComponent* componentTemplate, FName componentName, FName attachSocketName)
{
	USceneComponent* const component = NewObject<USceneComponent>(
		attachParent, componentTemplate->GetClass(), componentName, RF_NoFlags, const_cast<UActorComponent*>(componentTemplate));
	component->SetMobility(EComponentMobility::Movable);
	component->SetupAttachment(attachParent, attachSocketName);
	return component;
}

// Material state

uint8 AQPHologram::GetStencilForHologramMaterialState(EHologramMaterialState materialState) const
{
	switch (materialState)
	{
	case EHologramMaterialState::HMS_OK:
		return uint8(EOutlineColor::OC_HOLOGRAM);
	case EHologramMaterialState::HMS_WARNING:
		return uint8(EOutlineColor::OC_SOFTCLEARANCE);
	case EHologramMaterialState::HMS_ERROR:
		break;
	}
	return uint8(EOutlineColor::OC_INVALIDHOLOGRAM);
}

void AQPHologram::SetMaterialState(EHologramMaterialState materialState)
{
	const uint8 stencil = GetStencilForHologramMaterialState(materialState);
	ForEachComponent<UMeshComponent>(false,
		[stencil](UMeshComponent* mesh)
		{
			if (mesh->ComponentHasTag(HOLOGRAM_MESH_TAG))
			{
				mesh->SetRenderCustomDepth(true);
				mesh->SetCustomDepthStencilValue(stencil);
			}
		});
}

void AQPHologram::SetMaterial(UMaterialInterface* material)
{
	ForEachComponent<UMeshComponent>(false,
		[material](UMeshComponent* mesh)
		{
			for (int32 slot = 0; mesh->ComponentHasTag(HOLOGRAM_MESH_TAG) && slot < mesh->GetNumMaterials(); ++slot)
			{
				mesh->SetMaterial(slot, material);
			}
		});
}

void AQPHologram::SetPlacementMaterialState(EHologramMaterialState materialState)
{
	if (Exchange(mPlacementMaterialState, materialState) != materialState)
	{
		SetMaterialState(materialState);
	}
	for (AQPHologram* const child : mChildren)
	{
		if (IsValid(child))
		{
			child->SetPlacementMaterialState(materialState);
		}
	}
}

EHologramMaterialState AQPHologram::GetHologramMaterialState() const
{
	if (!CanConstruct())
	{
		return EHologramMaterialState::HMS_ERROR;
	}
	// The remaining disqualifiers only warn, because CanConstruct returned true.
	if (!mConstructDisqualifiers.IsEmpty())
	{
		return EHologramMaterialState::HMS_WARNING;
	}
	EHologramMaterialState worst = EHologramMaterialState::HMS_OK;
	for (const AQPHologram* const child : mChildren)
	{
		if (IsValid(child) && !child->IsDisabled())
		{
			worst = FMath::Max(worst, child->GetHologramMaterialState());
		}
	}
	return worst;
}

void AQPHologram::HideHologram(bool bVisible)
{
	ForEachComponent<UPrimitiveComponent>(
		false, [bVisible](UPrimitiveComponent* component) { component->SetVisibility(bVisible, true); });
}
