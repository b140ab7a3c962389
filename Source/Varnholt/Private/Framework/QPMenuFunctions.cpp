// Recipes, categories and items for menus

#include "Character/QPCharacterPlayer.h"
#include "Customization/QPCustomizationRecipe.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "GameFramework/PlayerController.h"
#include "Items/QPBuildDescriptor.h"
#include "Items/QPCategory.h"
#include "Items/QPItemCategory.h"
#include "Items/QPItemDescriptorNuclearFuel.h"
#include "Items/QPQuickSwitchGroup.h"
#include "Items/QPVehicleDescriptor.h"
#include "Progression/QPSchematic.h"
#include "Progression/QPSchematicCategory.h"
#include "Progression/QPSchematicManager.h"
#include "Progression/QPUnlocks.h"
#include "Recipes/QPRecipeManager.h"
#include "Recipes/QPRecipeProducerInterface.h"
#include "UObject/ObjectIterator.h"

namespace
{
	using FItem = TSubclassOf<UQPItemDescriptor>;
	using FRecipe = TSubclassOf<UQPRecipe>;
	using FCategory = TSubclassOf<UQPCategory>;

	/** Returns the item that represents a recipe in menus: its main product or its customization descriptor. */
	FItem GetMenuItem(FRecipe recipe)
	{
		if (const TSubclassOf<UQPCustomizationRecipe> customization = recipe.Get())
		{
			return UQPCustomizationRecipe::GetCustomizationDescriptor(customization).Get();
		}
		const UQPRecipe* const defaults = recipe.GetDefaultObject();
		return defaults && !defaults->GetProducts().IsEmpty() ? defaults->GetProducts()[0].ItemClass : nullptr;
	}

	TArray<FRecipe> GetAvailableRecipes(const UObject* worldContext)
	{
		TArray<FRecipe> recipes;
		if (const AQPRecipeManager* const manager = AQPRecipeManager::Get(worldContext))
		{
			manager->GetAllAvailableRecipes(recipes);
		}
		return recipes;
	}

	/** Inserts the recipe before the first one with a greater priority value. */
	void InsertByMenuPriority(TArray<FRecipe>& recipes, TArray<float>& priorities, FRecipe recipe, float priority)
	{
		const int32 later = priorities.IndexOfByPredicate([priority](float other) { return other > priority; });
		const int32 place = later == INDEX_NONE ? priorities.Num() : later;
		recipes.Insert(recipe, place);
		priorities.Insert(priority, place);
	}

	void GetRecipesOfItems(
		const UObject* worldContext, TFunctionRef<bool(const UQPItemDescriptor&)> accepts, TArray<FRecipe>& out_recipes)
	{
		TArray<FRecipe> painting;
		TArray<float> paintingPriorities;
		TArray<float> priorities;
		for (const FRecipe& recipe : out_recipes)
		{
			const FItem item = GetMenuItem(recipe);
			priorities.Add(item ? UQPItemDescriptor::GetMenuPriority(item) : 0.f);
		}
		for (const FRecipe& recipe : GetAvailableRecipes(worldContext))
		{
			const FItem item = GetMenuItem(recipe);
			if (!item || !accepts(*item.GetDefaultObject()))
			{
				continue;
			}
			const float priority = UQPItemDescriptor::GetMenuPriority(item);
			if (recipe->IsChildOf(UQPCustomizationRecipe::StaticClass()))
			{
				InsertByMenuPriority(painting, paintingPriorities, recipe, priority);
			}
			else
			{
				InsertByMenuPriority(out_recipes, priorities, recipe, priority);
			}
		}
		out_recipes.Append(painting);
	}

	/** Sorts the classes by name. Creates each name only once, because sorting compares it many times. */
	template <typename T, typename GetName>
	void SortByName(TArray<TSubclassOf<T>>& classes, GetName&& getName)
	{
		TArray<TPair<FString, TSubclassOf<T>>> named;
		named.Reserve(classes.Num());
		for (const TSubclassOf<T>& type : classes)
		{
			named.Emplace(getName(type).ToString(), type);
		}
		named.Sort([](const auto& a, const auto& b) { return a.Key.Compare(b.Key, ESearchCase::IgnoreCase) < 0; });
		for (int32 index = 0; index < classes.Num(); ++index)
		{
			classes[index] = named[index].Value;
		}
	}

	void AddSubCategoriesOfSchematics(const TArray<TSubclassOf<UQPSchematic>>& schematics,
		TSubclassOf<UQPSchematicCategory> category, TArray<TSubclassOf<UQPSchematicCategory>>& out_subCategories)
	{
		for (const TSubclassOf<UQPSchematic>& schematic : schematics)
		{
			if (UQPSchematic::GetSchematicCategory(schematic) != category)
			{
				continue;
			}
			TArray<TSubclassOf<UQPSchematicCategory>> subCategories;
			UQPSchematic::GetSubCategories(schematic, subCategories);
			for (const TSubclassOf<UQPSchematicCategory>& subCategory : subCategories)
			{
				out_subCategories.AddUnique(subCategory);
			}
		}
	}
}

// Recipes

void UQPBlueprintFunctionLibrary::GetAvailableRecipesInCategory(
	UObject* worldContext, TSubclassOf<UQPCategory> category, TArray<TSubclassOf<UQPRecipe>>& out_recipes)
{
	GetRecipesOfItems(
		worldContext, [category](const UQPItemDescriptor& item) { return item.GetCategoryFromInstance() == category; },
		out_recipes);
}

void UQPBlueprintFunctionLibrary::GetAvailableRecipesInSubCategory(UObject* worldContext, TSubclassOf<UQPCategory> category,
	TSubclassOf<UQPCategory> subCategory, TArray<TSubclassOf<UQPRecipe>>& out_recipes)
{
	const auto accepts = [category, subCategory](const UQPItemDescriptor& item)
	{
		if (item.GetCategoryFromInstance() != category)
		{
			return false;
		}
		TArray<FCategory> subCategories;
		item.GetSubCategoriesFromInstance(subCategories);
		return subCategories.Contains(subCategory);
	};
	GetRecipesOfItems(worldContext, accepts, out_recipes);
}

void UQPBlueprintFunctionLibrary::GetAvailableRecipesForMaterialDescriptorInSubCategory(APlayerController* playerController,
	TSubclassOf<UQPCategory> category, TSubclassOf<UQPCategory> subCategory,
	TSubclassOf<UQPFactoryCustomizationDescriptor> materialDesc, TArray<TSubclassOf<UQPRecipe>>& out_recipes)
{
	if (!category || !subCategory)
	{
		return;
	}
	TArray<FRecipe> recipes;
	GetAvailableRecipesInSubCategory(playerController, category, subCategory, recipes);
	const TSubclassOf<UQPFactoryCustomizationDescriptor_Material> material = materialDesc.Get();
	if (!material)
	{
		out_recipes.Append(recipes);
		return;
	}
	for (const FRecipe& recipe : recipes)
	{
		if (material.GetDefaultObject()->BuildableRecipeIsMappedTo(recipe) || !UQPRecipe::GetMaterialCustomizationRecipe(recipe))
		{
			out_recipes.AddUnique(recipe);
		}
	}
}

void UQPBlueprintFunctionLibrary::GetAvailableRecipesWithDefaultMaterialInSubCategory(APlayerController* playerController,
	TSubclassOf<UQPCategory> category, TSubclassOf<UQPCategory> subCategory, TArray<TSubclassOf<UQPRecipe>>& out_recipes)
{
	const TSubclassOf<UQPFactoryCustomizationDescriptor> material =
		GetDefaultMatDescForBuildableCategory(playerController, category, subCategory).Get();
	GetAvailableRecipesForMaterialDescriptorInSubCategory(playerController, category, subCategory, material, out_recipes);
}

void UQPBlueprintFunctionLibrary::GetValidMaterialRecipesSubCategory(UObject* worldContext, TSubclassOf<UQPCategory> category,
	TSubclassOf<UQPCategory> subCategory, TArray<TSubclassOf<UQPCustomizationRecipe>>& out_recipes)
{
	const AQPRecipeManager* const manager = AQPRecipeManager::Get(worldContext);
	if (!manager)
	{
		return;
	}
	TArray<FRecipe> recipes;
	GetAvailableRecipesInSubCategory(worldContext, category, subCategory, recipes);
	TArray<TSubclassOf<UQPCustomizationRecipe>> customizations;
	manager->GetAllAvailableCustomizationRecipes(customizations);
	for (const FRecipe& recipe : recipes)
	{
		for (const TSubclassOf<UQPCustomizationRecipe>& customization : customizations)
		{
			const TSubclassOf<UQPFactoryCustomizationDescriptor_Material> material =
				UQPCustomizationRecipe::GetCustomizationDescriptor(customization).Get();
			if (material && material.GetDefaultObject()->BuildableRecipeIsMappedTo(recipe))
			{
				out_recipes.AddUnique(customization);
			}
		}
	}
}

// Categories

TArray<TSubclassOf<UQPCategory>> UQPBlueprintFunctionLibrary::GetAllCategoriesFromRecipes(
	const TArray<TSubclassOf<UQPRecipe>>& recipes, TSubclassOf<UQPCategory> categoryClass)
{
	TArray<FCategory> categories;
	const auto add = [&](const FItem& item)
	{
		const FCategory category = item ? UQPItemDescriptor::GetCategory(item) : nullptr;
		if (category && categoryClass && category->IsChildOf(categoryClass))
		{
			categories.AddUnique(category);
		}
	};
	for (const FRecipe& recipe : recipes)
	{
		const UQPRecipe* const defaults = recipe.GetDefaultObject();
		if (recipe && recipe->IsChildOf(UQPCustomizationRecipe::StaticClass()))
		{
			add(GetMenuItem(recipe));
		}
		else if (defaults)
		{
			for (const FItemAmount& product : defaults->GetProducts())
			{
				add(product.ItemClass);
			}
		}
	}
	return categories;
}

TArray<TSubclassOf<UQPCategory>> UQPBlueprintFunctionLibrary::GetAvailableSubCategoriesForCategory(
	UObject* worldContext, TSubclassOf<UQPCategory> category, TSubclassOf<UQPCategory> subCategoryClass)
{
	TArray<FRecipe> recipes;
	GetAvailableRecipesInCategory(worldContext, category, recipes);
	TArray<FCategory> found;
	for (const FRecipe& recipe : recipes)
	{
		const UQPRecipe* const defaults = recipe.GetDefaultObject();
		if (defaults->GetProducts().IsEmpty())
		{
			UQPItemDescriptor::GetSubCategories(GetMenuItem(recipe), found);
		}
		for (const FItemAmount& product : defaults->GetProducts())
		{
			if (product.ItemClass)
			{
				UQPItemDescriptor::GetSubCategories(product.ItemClass, found);
			}
		}
	}
	TArray<FCategory> subCategories;
	for (const FCategory& subCategory : found)
	{
		if (subCategory && subCategoryClass && subCategory->IsChildOf(subCategoryClass))
		{
			subCategories.AddUnique(subCategory);
		}
	}
	SortByName(subCategories, &UQPCategory::GetCategoryName);
	return subCategories;
}

TArray<TSubclassOf<UQPItemCategory>> UQPBlueprintFunctionLibrary::GetCategoriesWithAffordableRecipes(
	AQPCharacterPlayer* playerCharacter, TSubclassOf<UObject> producerClass)
{
	TArray<TSubclassOf<UQPItemCategory>> categories;
	TArray<FRecipe> recipes;
	if (const AQPRecipeManager* const manager = AQPRecipeManager::Get(playerCharacter))
	{
		manager->GetAffordableRecipesForProducer(playerCharacter, producerClass, recipes);
	}
	for (const FCategory& category : GetAllCategoriesFromRecipes(recipes, UQPItemCategory::StaticClass()))
	{
		categories.Add(category.Get());
	}
	return categories;
}

void UQPBlueprintFunctionLibrary::GetSubCategoriesForSchematicCategory(UObject* worldContext,
	TSubclassOf<UQPSchematicCategory> schematicCategory, TArray<TSubclassOf<UQPSchematicCategory>>& out_subCategories)
{
	TArray<TSubclassOf<UQPSchematic>> schematics;
	if (AQPSchematicManager* const manager = AQPSchematicManager::Get(worldContext))
	{
		manager->GetAvailableSchematicsOfTypes({ESchematicType::EST_ResourceSink}, schematics);
	}
	AddSubCategoriesOfSchematics(schematics, schematicCategory, out_subCategories);
}

void UQPBlueprintFunctionLibrary::GetVisibleSubCategoriesForSchematicCategory(UObject* worldContext,
	TSubclassOf<UQPSchematicCategory> schematicCategory, ESchematicType schematicType,
	TArray<TSubclassOf<UQPSchematicCategory>>& out_subCategories)
{
	TArray<TSubclassOf<UQPSchematic>> schematics;
	if (AQPSchematicManager* const manager = AQPSchematicManager::Get(worldContext))
	{
		manager->GetAllSchematicsOfType(schematicType, schematics);
	}
	schematics.RemoveAll([worldContext](TSubclassOf<UQPSchematic> schematic)
		{ return UQPSchematic::GetSchematicState(schematic, worldContext) == ESchematicState::ESS_Hidden; });
	AddSubCategoriesOfSchematics(schematics, schematicCategory, out_subCategories);
}

// Items

bool UQPBlueprintFunctionLibrary::CanBeOnConveyor(TSubclassOf<UQPItemDescriptor> itemClass)
{
	return itemClass && UQPItemDescriptor::GetForm(itemClass) != EResourceForm::RF_HEAT &&
		   !itemClass->IsChildOf(UQPBuildDescriptor::StaticClass());
}

/** Adds the items that available recipes need or produce, if belts can carry them and `accepts` returns true. */
static void AddItemsOfRecipes(
	const UObject* worldContext, TFunctionRef<bool(const FItem&)> accepts, TArray<TSubclassOf<UQPItemDescriptor>>& out_items)
{
	TSet<UClass*> known;
	for (const FItem& item : out_items)
	{
		known.Add(item);
	}
	const auto add = [&](const FItem& item)
	{
		bool isKnown = false;
		known.Add(item, &isKnown);
		if (!isKnown && accepts(item))
		{
			out_items.Add(item);
		}
	};
	for (const FRecipe& recipe : GetAvailableRecipes(worldContext))
	{
		for (const FItemAmount& ingredient : UQPRecipe::GetIngredients(recipe))
		{
			if (UQPBlueprintFunctionLibrary::CanBeOnConveyor(ingredient.ItemClass))
			{
				add(ingredient.ItemClass);
			}
		}
		for (const FItemAmount& product : recipe.GetDefaultObject()->GetProducts())
		{
			if (!UQPBlueprintFunctionLibrary::CanBeOnConveyor(product.ItemClass))
			{
				continue;
			}
			const TSubclassOf<UQPItemDescriptorNuclearFuel> fuel = product.ItemClass.Get();
			if (const FItem spent = fuel ? UQPItemDescriptorNuclearFuel::GetSpentFuelClass(fuel) : nullptr)
			{
				add(spent);
			}
			add(product.ItemClass);
		}
	}
}

void UQPBlueprintFunctionLibrary::GetAllDescriptorsSorted(
	UObject* worldContext, TArray<TSubclassOf<UQPItemDescriptor>>& out_descriptors)
{
	AddItemsOfRecipes(
		worldContext, [](const FItem&) { return true; }, out_descriptors);
	SortByName(out_descriptors, &UQPItemDescriptor::GetItemName);
}

TArray<TSubclassOf<UQPItemDescriptor>> UQPBlueprintFunctionLibrary::GetAllItemsInCategory(
	UObject* worldContext, TSubclassOf<UQPItemCategory> itemCategory)
{
	const auto isInCategory = [itemCategory](const FItem& item)
	{ return TSubclassOf<UQPItemCategory>(UQPItemDescriptor::GetCategory(item).Get()) == itemCategory; };
	TArray<FItem> items;
	AddItemsOfRecipes(worldContext, isInCategory, items);
	SortByName(items, &UQPItemDescriptor::GetItemName);
	return items;
}

void UQPBlueprintFunctionLibrary::GetAllPickupableItemDescriptors(
	UObject* worldContext, TArray<TSubclassOf<UQPItemDescriptor>>& out_descriptors)
{
	TSet<UClass*> known;
	const auto add = [&](const TArray<FItemAmount>& items)
	{
		for (const FItemAmount& item : items)
		{
			bool isKnown = false;
			known.Add(item.ItemClass, &isKnown);
			if (!isKnown && item.ItemClass && UQPItemDescriptor::CanItemBePickedup(item.ItemClass))
			{
				out_descriptors.AddUnique(item.ItemClass);
			}
		}
	};
	TArray<TSubclassOf<UQPSchematic>> schematics;
	if (const AQPSchematicManager* const manager = AQPSchematicManager::Get(worldContext))
	{
		manager->GetAllSchematics(schematics);
	}
	for (const TSubclassOf<UQPSchematic>& schematic : schematics)
	{
		for (const UQPUnlock* const unlock : UQPSchematic::GetUnlocks(schematic))
		{
			if (const UQPUnlockRecipe* const recipes = Cast<UQPUnlockRecipe>(unlock))
			{
				for (const FRecipe& recipe : recipes->GetRecipesToUnlock())
				{
					add(UQPRecipe::GetIngredients(recipe));
					add(UQPRecipe::GetProducts(recipe));
				}
			}
			else if (const UQPUnlockGiveItem* const gift = Cast<UQPUnlockGiveItem>(unlock))
			{
				add(gift->GetItemsToGive());
			}
		}
	}
}

void UQPBlueprintFunctionLibrary::Cheat_GetAllDescriptors(TArray<TSubclassOf<UQPItemDescriptor>>& out_descriptors)
{
	for (TObjectIterator<UClass> type; type; ++type)
	{
		if (type->IsChildOf(UQPItemDescriptor::StaticClass()) && !type->HasAnyClassFlags(CLASS_Abstract))
		{
			out_descriptors.AddUnique(*type);
		}
	}
	SortByName(out_descriptors, &UQPItemDescriptor::GetItemName);
}

// Quick switch groups and recipe producers

TSubclassOf<UQPQuickSwitchGroup> UQPBlueprintFunctionLibrary::GetQuickSwitchGroupFromRecipe(TSubclassOf<UQPRecipe> recipe)
{
	const FItem item = GetMenuItem(recipe);
	return item ? UQPItemDescriptor::GetQuickSwitchGroup(item) : nullptr;
}

void UQPBlueprintFunctionLibrary::GetMatchingQuickSwitchGroupRecipes(
	TSubclassOf<UQPRecipe> recipe, const TArray<TSubclassOf<UQPRecipe>>& candidates, TArray<TSubclassOf<UQPRecipe>>& out_recipes)
{
	const TSubclassOf<UQPQuickSwitchGroup> group = GetQuickSwitchGroupFromRecipe(recipe);
	for (const FRecipe& candidate : candidates)
	{
		const FItem item = GetMenuItem(candidate);
		if (item && UQPItemDescriptor::GetQuickSwitchGroup(item) == group)
		{
			out_recipes.Add(candidate);
		}
	}
}

TSubclassOf<UQPItemDescriptor> UQPBlueprintFunctionLibrary::GetRecipeProducerItemDescriptor(
	TSubclassOf<UObject> producerClass, UObject* worldContext)
{
	const bool isProducer = producerClass && producerClass->ImplementsInterface(UQPRecipeProducerInterface::StaticClass());
	return isProducer ? IQPRecipeProducerInterface::Execute_GetRecipeProducerItemDescriptor(
							producerClass.GetDefaultObject(), worldContext)
					  : nullptr;
}
