#include "PaintPreview.h"

#include "Buildables/QPBuildable.h"
#include "Buildables/QPColoredInstanceMeshProxy.h"
#include "Buildables/QPComponentHelpers.h"
#include "Components/SkeletalMeshComponent.h"
#include "Components/StaticMeshComponent.h"
#include "Engine/World.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Framework/QPGameState.h"
#include "Interface/QPOutlineColor.h"
#include "Items/QPBuildingDescriptor.h"
#include "Recipes/QPRecipe.h"
#include "VarnholtLog.h"

/** Gives the mesh an outline, and disables its collision and shadow. */
static void SetupMesh(UMeshComponent& mesh, EOutlineColor outline)
{
	mesh.SetCollisionProfileName(TEXT("Hologram"));
	mesh.SetCastShadow(false);
	mesh.SetRenderCustomDepth(true);
	mesh.SetCustomDepthStencilValue(uint8(outline));
}

static UMeshComponent* CopyMesh(
	USceneComponent* attachParent, UActorComponent* componentTemplate, FName name, FName socketName, EOutlineColor outline)
{
	UMeshComponent* const mesh =
		NewObject<UMeshComponent>(attachParent, componentTemplate->GetClass(), name, RF_NoFlags, componentTemplate);
	mesh->SetMobility(EComponentMobility::Movable);
	mesh->SetupAttachment(attachParent, socketName);
	if (UQPColoredInstanceMeshProxy* const coloredMesh = Cast<UQPColoredInstanceMeshProxy>(mesh))
	{
		coloredMesh->SetBlockInstancing(true);
	}
	SetupMesh(*mesh, outline);
	return mesh;
}

AActor* SpawnPaintPreview(AActor& owner, AQPBuildable& building, TSubclassOf<UQPRecipe> recipe, EOutlineColor outline,
	UMaterialInterface* outlineMaterial)
{
	constexpr double larger = 1.01;

	const TSubclassOf<UQPItemDescriptor> product = UQPRecipe::GetDescriptorForRecipe(recipe);
	const TSubclassOf<AQPBuildable> type = product && product->IsChildOf<UQPBuildingDescriptor>()
											   ? UQPBuildingDescriptor::GetBuildableClass(product.Get())
											   : nullptr;
	if (!type)
	{
		UE_LOG(LogBuildGun, Error,
			TEXT("Customization recipe '%s' does not have a valid QPBuildingDescriptor as it's first product: '%s'"),
			*GetNameSafe(recipe.Get()), *GetNameSafe(product.Get()));
		return nullptr;
	}
	FActorSpawnParameters parameters;
	parameters.Owner = &owner;
	parameters.SpawnCollisionHandlingOverride = ESpawnActorCollisionHandlingMethod::AlwaysSpawn;
	AActor* const preview = owner.GetWorld()->SpawnActor<AActor>(parameters);
	USceneComponent* const root = NewObject<USceneComponent>(preview);
	root->SetMobility(EComponentMobility::Movable);
	preview->SetRootComponent(root);
	root->RegisterComponent();

	const auto duplicate = [outline, outlineMaterial](USceneComponent* attachParent, UActorComponent* componentTemplate,
							   const FName& name, const FName& socketName) -> USceneComponent*
	{
		if (!componentTemplate->IsA<UStaticMeshComponent>() && !componentTemplate->IsA<USkeletalMeshComponent>())
		{
			return nullptr;
		}
		// This copy keeps the name, because skins find their meshes by name.
		CopyMesh(attachParent, componentTemplate, name, socketName, outline)->RegisterComponent();
		UMeshComponent* const onlyOutline = CopyMesh(attachParent, componentTemplate, NAME_None, socketName, outline);
		onlyOutline->SetRenderInMainPass(false);
		for (int32 slot = 0; outlineMaterial && slot < onlyOutline->GetNumMaterials(); ++slot)
		{
			onlyOutline->SetMaterial(slot, outlineMaterial);
		}
		onlyOutline->RegisterComponent();
		return onlyOutline;
	};
	TArray<UStaticMeshComponent*> instanceMeshes;
	QPComponentHelpers::DuplicateComponents(type.Get(), root, FQPComponentDuplicator::CreateLambda(duplicate), &instanceMeshes);
	for (UStaticMeshComponent* const mesh : instanceMeshes)
	{
		SetupMesh(*mesh, outline);
	}
	const FTransform& place = building.GetActorTransform();
	preview->SetActorTransform(FTransform(place.GetRotation(), place.GetLocation(), FVector(larger)));

	FFactoryCustomizationData colors = building.GetCustomizationData_Native();
	colors.SwatchDesc = type.GetDefaultObject()->GetDefaultSwatchCustomizationOverride(&owner);
	colors.Initialize(AQPGameState::Find(&owner));
	UQPBlueprintFunctionLibrary::ApplyCustomizationPrimitiveData(preview, colors, colors.ColorSlot);
	return preview;
}
