#include "Buildables/QPBuildable.h"
#include "Customization/QPCustomizationRecipe.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Items/QPBuildingDescriptor.h"
#include "Items/QPCategory.h"
#include "Player/QPPlayerState.h"

// Many buildings exist in several materials. The player chooses a material for a category. From then on, buildings of that category are
// built of it, also by the shortcuts of the hotbars.

using FMaterialClass = TSubclassOf<UQPFactoryCustomizationDescriptor_Material>;

static FMaterialClass FindMaterial(const TArray<FSubCategoryMaterialDefault>& choices, TSubclassOf<UQPCategory> category)
{
	const FSubCategoryMaterialDefault* const choice =
		choices.FindByPredicate([&](const FSubCategoryMaterialDefault& entry) { return entry.Category == category; });
	return choice ? choice->MaterialDesc : nullptr;
}

static void SetMaterial(
	TArray<FSubCategoryMaterialDefault>& choices, TSubclassOf<UQPCategory> category, FMaterialClass material, int32 maxEntries)
{
	bool isKnown = false;
	for (FSubCategoryMaterialDefault& choice : choices)
	{
		if (choice.Category == category)
		{
			choice.MaterialDesc = material;
			isKnown = true;
		}
	}
	if (!isKnown && choices.Num() < maxEntries)
	{
		choices.Add({category, material});
	}
}

/** Returns the recipe for each building that exists in this material. */
static const TMap<TSubclassOf<AQPBuildable>, TSubclassOf<UQPRecipe>>& GetBuildableMap(FMaterialClass material)
{
	static const TMap<TSubclassOf<AQPBuildable>, TSubclassOf<UQPRecipe>> none;
	return material ? material.GetDefaultObject()->GetBuildableMap() : none;
}

static TSubclassOf<UQPItemDescriptor> GetFirstProduct(TSubclassOf<UQPRecipe> recipe)
{
	const TArray<FItemAmount> products = recipe ? UQPRecipe::GetProducts(recipe) : TArray<FItemAmount>();
	return products.IsEmpty() ? nullptr : products[0].ItemClass;
}

static TArray<TSubclassOf<UQPCategory>> GetSubCategories(TSubclassOf<UQPRecipe> recipe)
{
	TArray<TSubclassOf<UQPCategory>> subCategories;
	if (const TSubclassOf<UQPItemDescriptor> product = GetFirstProduct(recipe))
	{
		UQPItemDescriptor::GetSubCategories(product, subCategories);
	}
	return subCategories;
}

TSubclassOf<UQPFactoryCustomizationDescriptor_Material> AQPPlayerState::GetSavedMatDescForMaterialCategory(
	TSubclassOf<UQPCategory> category) const
{
	return FindMaterial(mMaterialSubCategoryDefaultMatDesc, category);
}

void AQPPlayerState::SetSavedMatDescForMaterialCategory(TSubclassOf<UQPCategory> category,
	TSubclassOf<UQPFactoryCustomizationDescriptor_Material> materialDesc, bool updateHotbarShortcuts)
{
	if (!HasAuthority())
	{
		Server_SetSavedMatDescForMaterialCategory(category, materialDesc);
	}
	SetMaterial(mMaterialSubCategoryDefaultMatDesc, category, materialDesc, MaxListEntries);
	if (updateHotbarShortcuts)
	{
		UpdateHotbarShortcutsForMaterialDesc(materialDesc);
	}
	for (const auto& [buildable, recipe] : GetBuildableMap(materialDesc))
	{
		const TArray<TSubclassOf<UQPCategory>> subCategories = GetSubCategories(recipe);
		if (!subCategories.IsEmpty())
		{
			SetSavedMatDescForBuildableCategory(subCategories[0], materialDesc, true);
		}
	}
}

void AQPPlayerState::Server_SetSavedMatDescForMaterialCategory_Implementation(
	TSubclassOf<UQPCategory> category, TSubclassOf<UQPFactoryCustomizationDescriptor_Material> materialDesc)
{
	SetSavedMatDescForMaterialCategory(category, materialDesc, false);
}

void AQPPlayerState::SetSavedMatDescForBuildableCategory(
	TSubclassOf<UQPCategory> category, TSubclassOf<UQPFactoryCustomizationDescriptor_Material> materialDesc, bool skipRep)
{
	if (!HasAuthority() && !skipRep)
	{
		Server_SetSavedMatDescForBuildableCategory(category, materialDesc);
	}
	SetMaterial(mBuildableSubCategoryDefaultMatDesc, category, materialDesc, MaxListEntries);
}

void AQPPlayerState::Server_SetSavedMatDescForBuildableCategory_Implementation(
	TSubclassOf<UQPCategory> category, TSubclassOf<UQPFactoryCustomizationDescriptor_Material> materialDesc)
{
	SetSavedMatDescForBuildableCategory(category, materialDesc, false);
}

TSubclassOf<UQPFactoryCustomizationDescriptor_Material> AQPPlayerState::GetSavedMatDescForBuildableCategory(
	TSubclassOf<UQPCategory> category, TSubclassOf<UQPCategory> subCategory)
{
	if (const FMaterialClass chosen = FindMaterial(mBuildableSubCategoryDefaultMatDesc, subCategory))
	{
		return chosen;
	}
	TArray<TSubclassOf<UQPCustomizationRecipe>> customizations;
	UQPBlueprintFunctionLibrary::GetValidMaterialRecipesSubCategory(this, category, subCategory, customizations);
	for (const TSubclassOf<UQPCustomizationRecipe>& customization : customizations)
	{
		const FMaterialClass material = UQPCustomizationRecipe::GetCustomizationDescriptor(customization).Get();
		if (UQPBlueprintFunctionLibrary::GetIsCategoryDefaultForMaterialDesc(material))
		{
			SetSavedMatDescForMaterialCategory(subCategory, material, false);
			return material;
		}
	}
	return nullptr;
}

void AQPPlayerState::UpdateHotbarShortcutsForMaterialDesc(
	TSubclassOf<UQPFactoryCustomizationDescriptor_Material> newDefaultMaterialDesc)
{
	const TMap<TSubclassOf<AQPBuildable>, TSubclassOf<UQPRecipe>>& recipes = GetBuildableMap(newDefaultMaterialDesc);
	for (UQPPlayerHotbar* const hotbar : mPlayerHotbars)
	{
		for (UQPHotbarShortcut* const shortcut : hotbar ? hotbar->GetAllShortcuts() : TArray<TObjectPtr<UQPHotbarShortcut>>())
		{
			const UQPRecipeShortcut* const present = Cast<UQPRecipeShortcut>(shortcut);
			const TSubclassOf<UQPBuildingDescriptor> product = present ? GetFirstProduct(present->GetRecipe()).Get() : nullptr;
			const TSubclassOf<UQPRecipe>* const recipe =
				product ? recipes.Find(UQPBuildingDescriptor::GetBuildableClass(product)) : nullptr;
			if (recipe)
			{
				Server_UpdateRecipeShortcut(hotbar, present->GetShortcutIndex(), *recipe);
			}
		}
	}
	mOnHotbarUpdatedForMaterialDescriptor.Broadcast(newDefaultMaterialDesc);
}

void AQPPlayerState::Server_UpdateRecipeShortcut_Implementation(
	UQPPlayerHotbar* hotbar, int32 shortcutIndex, TSubclassOf<UQPRecipe> newRecipe)
{
	// The hotbar has to belong to this player.
	if (mPlayerHotbars.Contains(hotbar))
	{
		if (UQPRecipeShortcut* const shortcut = Cast<UQPRecipeShortcut>(hotbar->GetShortcutAtIndex(shortcutIndex)))
		{
			shortcut->SetRecipe(newRecipe);
		}
	}
}
