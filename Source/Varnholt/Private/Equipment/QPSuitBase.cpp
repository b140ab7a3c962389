#include "Equipment/QPSuitBase.h"

#include "Character/QPCharacterPlayer.h"
#include "Components/SkeletalMeshComponent.h"
#include "Materials/MaterialInterface.h"

static UMaterialInterface* FindMaterial(const USkeletalMeshComponent& mesh, FName slot)
{
	const int32 index = mesh.GetMaterialIndex(slot);
	return index == INDEX_NONE ? nullptr : mesh.GetMaterial(index);
}

void AQPSuitBase::WasEquipped_Implementation()
{
	Super::WasEquipped_Implementation();
	const AQPCharacterPlayer* const character = GetPlayerCharacter();
	mSwappedOutMeshMaterials.Reset();
	for (const FMaterialAndSlotName& worn : mSuitMeshMaterials)
	{
		FMaterialAndSlotName& own = mSwappedOutMeshMaterials.AddDefaulted_GetRef();
		own.SlotName = worn.SlotName;
		own.Material = FindMaterial(*character->GetMesh1P(), worn.SlotName);
		own.Material3P = FindMaterial(*character->GetMesh3P(), worn.SlotName);
	}
	SetMaterials(mSuitMeshMaterials);
}

void AQPSuitBase::WasUnEquipped_Implementation()
{
	SetMaterials(Exchange(mSwappedOutMeshMaterials, {}));
	Super::WasUnEquipped_Implementation();
}

void AQPSuitBase::SetMaterials(const TArray<FMaterialAndSlotName>& materials) const
{
	for (const FMaterialAndSlotName& part : materials)
	{
		GetPlayerCharacter()->GetMesh1P()->SetMaterialByName(part.SlotName, part.Material);
		GetPlayerCharacter()->GetMesh3P()->SetMaterialByName(part.SlotName, part.Material3P);
	}
}
