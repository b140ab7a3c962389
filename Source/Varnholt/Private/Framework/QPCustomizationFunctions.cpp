// Applying customizations to meshes

#include "Buildables/QPBuildable.h"
#include "Buildables/QPColoredInstanceMeshProxy.h"
#include "Components/MeshComponent.h"
#include "Customization/QPCustomizationRecipe.h"
#include "Customization/QPFactoryCustomizationData.h"
#include "Customization/QPFactorySkinActorData.h"
#include "Engine/World.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Framework/QPGameState.h"
#include "Items/QPBuildingDescriptor.h"
#include "Items/QPCategory.h"
#include "Math/Vector4.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "ProxmeshInterface.h"
#include "ProxmeshManager.h"
#include "Recipes/QPRecipeManager.h"
#include "Settings/QPFactorySettings.h"

namespace
{
	/** Returns null if the controller is not an AQPPlayerController. */
	AQPPlayerState* FindPlayerState(const APlayerController* player)
	{
		const AQPPlayerController* const controller = Cast<AQPPlayerController>(player);
		return controller ? controller->GetPlayerState<AQPPlayerState>() : nullptr;
	}

	void ApplyToMesh(UMeshComponent& mesh, const FFactoryCustomizationData& data)
	{
		const int32 count = FMath::Min(data.Data.Num(), CustomizationValue::Extra + data.ExtraData.Num());
		for (int32 index = 0; index < count; ++index)
		{
			// The materials of mesh components expect pattern and material in reverse order, unlike the materials of mesh instances.
			const int32 target = index == CustomizationValue::Pattern    ? CustomizationValue::Material
								 : index == CustomizationValue::Material ? CustomizationValue::Pattern
																		 : index;
			mesh.SetCustomPrimitiveDataFloat(target, data.Data[index]);
		}
	}
}

void UQPBlueprintFunctionLibrary::ApplyCustomizationPrimitiveData(
	AActor* actor, const FFactoryCustomizationData& customizationData, int32 colorSlot, UMeshComponent* mesh)
{
	if (!IsValid(actor) || !customizationData.IsInitialized())
	{
		return;
	}
	FFactoryCustomizationData data = customizationData;
	const int32 slot = data.SwatchDesc ? UQPFactoryCustomizationDescriptor::GetID(data.SwatchDesc) : colorSlot;
	if (slot == FFactoryCustomizationColorSlot::CustomID)
	{
		data.SetColors(data.OverrideColorData);
	}
	actor->ForEachComponent<UMeshComponent>(false,
		[&](UMeshComponent* component)
		{
			const UQPColoredInstanceMeshProxy* const proxy = Cast<UQPColoredInstanceMeshProxy>(component);
			if ((!mesh || component == mesh) && (!proxy || proxy->TakesCustomization()))
			{
				ApplyToMesh(*component, data);
			}
		});

	IProxmeshInterface* const instances = Cast<IProxmeshInterface>(actor);
	if (instances && IProxmeshInterface::Execute_DoesContainLightweightInstances(actor))
	{
		const int32 count = FMath::Min(data.Data.Num(), int32(CustomizationValue::Extra));
		for (FInstanceHandle* const handle : instances->GetLightweightInstanceHandles().Handles)
		{
			TArray<float> values(handle->GetCustomData());
			values.SetNumZeroed(FMath::Max(values.Num(), count));
			FMemory::Memcpy(values.GetData(), data.Data.GetData(), count * sizeof(float));
			AProxmeshManager::SetCustomPrimitiveDataOnHandle(handle, values, true);
		}
	}
}

void UQPBlueprintFunctionLibrary::ApplyDefaultColorPrimitiveData(AActor* actor)
{
	const UQPFactorySettings* const settings = UQPFactorySettings::Get();
	if (!IsValid(actor) || !settings)
	{
		return;
	}
	actor->ForEachComponent<UMeshComponent>(false,
		[settings](UMeshComponent* mesh)
		{
			const FLinearColor& primary = settings->mDefaultFactoryColor_Primary;
			const FLinearColor& secondary = settings->mDefaultFactoryColor_Secondary;
			mesh->SetCustomPrimitiveDataVector4(
				CustomizationValue::PrimaryColor, FVector4(primary.R, primary.G, primary.B, primary.A));
			mesh->SetCustomPrimitiveDataVector4(
				CustomizationValue::SecondaryColor, FVector4(secondary.R, secondary.G, secondary.B, secondary.A));
		});
}

void UQPBlueprintFunctionLibrary::ApplySkinDataToMeshArray(
	const TArray<UMeshComponent*>& meshes, const FFactorySkinComponentGroup& skinData)
{
	for (UMeshComponent* const mesh : meshes)
	{
		for (const FFactorySkinComponentData& component : skinData.mComponentData)
		{
			if (component.ComponentName == mesh->GetFName())
			{
				for (const FIndexToMaterialData& material : component.IndexToMaterialData)
				{
					mesh->SetMaterial(material.Index, material.Material);
				}
			}
		}
	}
}

void UQPBlueprintFunctionLibrary::GetSlotDataForSwatchDesc(
	TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> swatch, AActor* actor, FFactoryCustomizationColorSlot& out_slot)
{
	const UWorld* const world = actor ? actor->GetWorld() : nullptr;
	const int32 id = UQPFactoryCustomizationDescriptor::GetID(swatch.Get());
	if (!world || id == INDEX_NONE)
	{
		return;
	}
	const AQPGameState* const game = world->GetGameState<AQPGameState>();
	const AQPPlayerState* const player = FindPlayerState(world->GetFirstPlayerController());
	if (id == FFactoryCustomizationColorSlot::CustomID && player)
	{
		out_slot = player->GetCustomColorData();
	}
	else if (id < FFactoryCustomizationColorSlot::CustomID && game)
	{
		out_slot = game->GetBuildingColorDataForSlot(uint8(id));
	}
}

// Colors

FFactoryCustomizationColorSlot UQPBlueprintFunctionLibrary::MakeCustomizationColorSlot(
	FLinearColor primary, FLinearColor secondary, TSubclassOf<UQPFactoryCustomizationDescriptor_PaintFinish> paintFinish)
{
	FFactoryCustomizationColorSlot slot;
	SetCusomizationColorSlot(slot, primary, secondary, paintFinish);
	return slot;
}

void UQPBlueprintFunctionLibrary::BreakCustomizationColorSlot(const FFactoryCustomizationColorSlot& slot,
	FLinearColor& out_primary, FLinearColor& out_secondary,
	TSubclassOf<UQPFactoryCustomizationDescriptor_PaintFinish>& out_paintFinish)
{
	out_primary = slot.PrimaryColor;
	out_secondary = slot.SecondaryColor;
	out_paintFinish = slot.PaintFinish;
}

void UQPBlueprintFunctionLibrary::SetCusomizationColorSlot(FFactoryCustomizationColorSlot& slot, FLinearColor primary,
	FLinearColor secondary, TSubclassOf<UQPFactoryCustomizationDescriptor_PaintFinish> paintFinish)
{
	slot.PrimaryColor = primary;
	slot.SecondaryColor = secondary;
	slot.PaintFinish = paintFinish;
}

FLinearColor UQPBlueprintFunctionLibrary::HexToLinearColor(const FString& hex)
{
	return FColor::FromHex(hex).ReinterpretAsLinear();
}

FString UQPBlueprintFunctionLibrary::LinearColorToHex(FLinearColor color)
{
	const FColor bytes = color.ToFColor(true);
	return FString::Printf(TEXT("%02X%02X%02X%02X"), bytes.R, bytes.G, bytes.B, bytes.A);
}

// Customization descriptors

int32 UQPBlueprintFunctionLibrary::GetIDForCustomizationDesc(TSubclassOf<UQPFactoryCustomizationDescriptor> inClass)
{
	return UQPFactoryCustomizationDescriptor::GetID(inClass);
}

UTexture2D* UQPBlueprintFunctionLibrary::GetIconForCustomizationDesc(TSubclassOf<UQPFactoryCustomizationDescriptor> inClass)
{
	return inClass ? inClass.GetDefaultObject()->GetIcon() : nullptr;
}

void UQPBlueprintFunctionLibrary::GetDescriptionForCustomizationDesc(
	TSubclassOf<UQPFactoryCustomizationDescriptor> inClass, FText& out_description)
{
	if (inClass)
	{
		out_description = UQPItemDescriptor::GetItemDescription(inClass.Get());
	}
}

void UQPBlueprintFunctionLibrary::GetValidBuildablsForCustomization(
	TSubclassOf<UQPFactoryCustomizationDescriptor> inClass, TArray<TSubclassOf<AQPBuildable>>& out_buildables)
{
	if (inClass)
	{
		out_buildables.Append(inClass.GetDefaultObject()->mValidBuildables);
	}
}

/** Returns the descriptors in the order in which they were unlocked. Empty if there is no recipe manager, as in menus. */
static TArray<TSubclassOf<UQPFactoryCustomizationDescriptor>> GetUnlockedDescriptors(
	const UObject* worldContext, TSubclassOf<UQPFactoryCustomizationDescriptor> kind)
{
	TArray<TSubclassOf<UQPCustomizationRecipe>> recipes;
	if (const AQPRecipeManager* const manager = AQPRecipeManager::Get(worldContext))
	{
		manager->GetAllAvailableCustomizationRecipes(recipes);
	}
	TArray<TSubclassOf<UQPFactoryCustomizationDescriptor>> descriptors;
	for (const TSubclassOf<UQPCustomizationRecipe>& recipe : recipes)
	{
		const TSubclassOf<UQPFactoryCustomizationDescriptor> descriptor =
			UQPCustomizationRecipe::GetCustomizationDescriptor(recipe);
		if (descriptor && kind && descriptor->IsChildOf(kind))
		{
			descriptors.AddUnique(descriptor);
		}
	}
	return descriptors;
}

void UQPBlueprintFunctionLibrary::GetAllAvailableCustomizations(UObject* worldContext,
	TArray<TSubclassOf<UQPFactoryCustomizationDescriptor>>& out_customizations,
	TSubclassOf<UQPFactoryCustomizationDescriptor> customizationClass)
{
	for (const TSubclassOf<UQPFactoryCustomizationDescriptor>& descriptor :
		GetUnlockedDescriptors(worldContext, customizationClass))
	{
		out_customizations.AddUnique(descriptor);
	}
}

void UQPBlueprintFunctionLibrary::GetCustomizationsFromCollectionClass(TSubclassOf<UQPFactoryCustomizationCollection> collection,
	TArray<TSubclassOf<UQPFactoryCustomizationDescriptor>>& out_customizations)
{
	if (collection)
	{
		out_customizations = collection.GetDefaultObject()->GetCustomizations();
	}
}

void UQPBlueprintFunctionLibrary::SortCustomizationRecipes(TArray<TSubclassOf<UQPCustomizationRecipe>>& recipes)
{
	recipes.Sort(
		[](const TSubclassOf<UQPCustomizationRecipe>& a, const TSubclassOf<UQPCustomizationRecipe>& b)
		{
			check(a && b);
			return UQPCustomizationRecipe::GetCustomizationDescMenuPriority(a) <
				   UQPCustomizationRecipe::GetCustomizationDescMenuPriority(b);
		});
}

// Materials

void UQPBlueprintFunctionLibrary::GetMaterialCustomizationBuildableMap(TSubclassOf<UQPFactoryCustomizationDescriptor> inClass,
	TMap<TSubclassOf<AQPBuildable>, TSubclassOf<UQPRecipe>>& out_buildableMap)
{
	if (const TSubclassOf<UQPFactoryCustomizationDescriptor_Material> material = inClass.Get())
	{
		out_buildableMap = material.GetDefaultObject()->GetBuildableMap();
	}
}

TSubclassOf<UQPFactoryCustomizationDescriptor_Material> UQPBlueprintFunctionLibrary::GetMaterialDescriptorForBuildableClass(
	UObject* worldContext, TSubclassOf<AQPBuildable> buildableClass)
{
	if (!buildableClass)
	{
		return nullptr;
	}
	for (const TSubclassOf<UQPFactoryCustomizationDescriptor>& descriptor :
		GetUnlockedDescriptors(worldContext, UQPFactoryCustomizationDescriptor_Material::StaticClass()))
	{
		const TSubclassOf<UQPFactoryCustomizationDescriptor_Material> material = descriptor.Get();
		for (const auto& [buildable, recipe] : material.GetDefaultObject()->GetBuildableMap())
		{
			const UQPRecipe* const defaults = recipe.GetDefaultObject();
			const TSubclassOf<UQPBuildingDescriptor> product =
				defaults && !defaults->GetProducts().IsEmpty() ? defaults->GetProducts()[0].ItemClass.Get() : nullptr;
			if (product && UQPBuildingDescriptor::GetBuildableClass(product) == buildableClass)
			{
				return material;
			}
		}
	}
	return nullptr;
}

TSubclassOf<UQPFactoryCustomizationDescriptor_Material> UQPBlueprintFunctionLibrary::GetMaterialDescriptorForBuildingDescriptor(
	UObject* worldContext, TSubclassOf<UQPBuildDescriptor> buildDescriptor)
{
	const TSubclassOf<UQPBuildingDescriptor> building = buildDescriptor.Get();
	return building ? GetMaterialDescriptorForBuildableClass(worldContext, UQPBuildingDescriptor::GetBuildableClass(building))
					: nullptr;
}

bool UQPBlueprintFunctionLibrary::GetIsCategoryDefaultForMaterialDesc(
	TSubclassOf<UQPFactoryCustomizationDescriptor_Material> inClass)
{
	return inClass && inClass.GetDefaultObject()->IsDefaultOfCategory();
}

TSubclassOf<UQPFactoryCustomizationDescriptor_Material> UQPBlueprintFunctionLibrary::GetDefaultMatDescForBuildableCategory(
	APlayerController* playerController, TSubclassOf<UQPCategory> category, TSubclassOf<UQPCategory> subCategory)
{
	AQPPlayerState* const player = FindPlayerState(playerController);
	return player ? player->GetSavedMatDescForBuildableCategory(category, subCategory) : nullptr;
}

void UQPBlueprintFunctionLibrary::SetDefaultMatDescForBuildableCategory(APlayerController* playerController,
	TSubclassOf<UQPCategory> category, TSubclassOf<UQPFactoryCustomizationDescriptor_Material> materialDesc)
{
	if (AQPPlayerState* const player = FindPlayerState(playerController))
	{
		player->SetSavedMatDescForBuildableCategory(category, materialDesc);
	}
}

TSubclassOf<UQPFactoryCustomizationDescriptor_Material> UQPBlueprintFunctionLibrary::GetGlobalDefaultMatDescForMaterialCategory(
	APlayerController* playerController, TSubclassOf<UQPCategory> materialCategory)
{
	const AQPPlayerState* const player = FindPlayerState(playerController);
	return player ? player->GetSavedMatDescForMaterialCategory(materialCategory) : nullptr;
}

void UQPBlueprintFunctionLibrary::SetGlobalDefaultMaterialDescriptor(APlayerController* playerController,
	TSubclassOf<UQPFactoryCustomizationDescriptor_Material> materialDesc, bool updateHotbarShortcuts)
{
	AQPPlayerState* const player = FindPlayerState(playerController);
	if (!player || !materialDesc)
	{
		return;
	}
	TArray<TSubclassOf<UQPCategory>> subCategories;
	UQPItemDescriptor::GetSubCategories(materialDesc.Get(), subCategories);
	if (!subCategories.IsEmpty() && subCategories[0])
	{
		player->SetSavedMatDescForMaterialCategory(subCategories[0], materialDesc, updateHotbarShortcuts);
	}
}

void UQPBlueprintFunctionLibrary::UpdateHotbarShortcutsForSpecifiedMaterialDescriptor(
	APlayerController* playerController, TSubclassOf<UQPFactoryCustomizationDescriptor_Material> materialDesc)
{
	if (AQPPlayerState* const player = FindPlayerState(playerController))
	{
		player->UpdateHotbarShortcutsForMaterialDesc(materialDesc);
	}
}
