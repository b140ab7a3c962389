#include "Customization/QPFactorySkinActorData.h"

#include "Components/MeshComponent.h"
#include "Engine/SCS_Node.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "GameFramework/Actor.h"
#include "Materials/MaterialInterface.h"
#include "VarnholtLog.h"

void UQPFactorySkinActorData::GetSkinComponentDataForSkinActorData(TSubclassOf<UQPFactorySkinActorData> inClass,
	TMap<TSubclassOf<UQPFactoryCustomizationDescriptor_Skin>, FFactorySkinComponentGroup>& out_skinToComponentGroupData)
{
	if (const UQPFactorySkinActorData* const defaults = inClass.GetDefaultObject())
	{
		out_skinToComponentGroupData = defaults->mSkinToComponentGroupData;
	}
}

FName UQPFactorySkinActorData::GetNameInActors(const UMeshComponent* meshOfClass)
{
	return *meshOfClass->GetName().Replace(USCS_Node::ComponentTemplateNameSuffix, TEXT(""));
}

/** Returns the materials that new actors of this class have. */
static FFactorySkinComponentGroup GetSkinOfClass(TSubclassOf<AActor> type)
{
	FFactorySkinComponentGroup skin;
	TArray<UMeshComponent*> meshes;
	UQPBlueprintFunctionLibrary::GetAllMeshComponentsInClass(type, meshes);
	for (const UMeshComponent* const mesh : meshes)
	{
		FFactorySkinComponentData& component = skin.mComponentData.AddDefaulted_GetRef();
		component.ComponentName = UQPFactorySkinActorData::GetNameInActors(mesh);
		for (UMaterialInterface* const material : mesh->GetMaterials())
		{
			component.IndexToMaterialData.Add({component.IndexToMaterialData.Num(), material});
		}
	}
	return skin;
}

bool UQPFactorySkinActorData::ApplySkin(AActor* actor, TSubclassOf<UQPFactorySkinActorData> skins,
	TSubclassOf<UQPFactoryCustomizationDescriptor_Skin> skinDesc, TSubclassOf<AActor> shownClass)
{
	const UQPFactorySkinActorData* const defaults = skins.GetDefaultObject();
	const FFactorySkinComponentGroup* const skin = defaults ? defaults->mSkinToComponentGroupData.Find(skinDesc) : nullptr;
	if (skinDesc && !skin)
	{
		UE_LOG(LogGame, Warning, TEXT("Failed to apply skin desc: %s NOT FOUND in buildable %s"), *GetPathNameSafe(skinDesc),
			*actor->GetFullName());
		return false;
	}
	TArray<UMeshComponent*> meshes;
	actor->GetComponents(meshes);
	UQPBlueprintFunctionLibrary::ApplySkinDataToMeshArray(
		meshes, skinDesc ? *skin : GetSkinOfClass(shownClass ? shownClass : TSubclassOf<AActor>(actor->GetClass())));
	return true;
}
