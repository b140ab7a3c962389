#include "Recipes/QPRecipe.h"

#include "Character/QPCharacterPlayer.h"
#include "Common/QPClassDefaults.h"
#include "Customization/QPCustomizationRecipe.h"
#include "Inventory/QPInventoryComponent.h"
#include "Items/QPItemCategory.h"
#include "Storage/QPCentralStorageSubsystem.h"

TArray<FItemAmount> UQPRecipe::GetIngredients(TSubclassOf<UQPRecipe> inClass)
{
	const UQPRecipe* const recipe = FindClassDefaultsOrWarn(inClass, TEXT("QPRecipe::GetIngredients"));
	if (!recipe)
	{
		return {};
	}
	TArray<FItemAmount> ingredients = recipe->mIngredients;
	if (const UQPCustomizationRecipe* const material = recipe->mMaterialCustomizationRecipe.GetDefaultObject())
	{
		ingredients.Append(material->mIngredients);
	}
	return ingredients;
}

TArray<FItemAmount> UQPRecipe::GetProducts(TSubclassOf<UQPRecipe> inClass)
{
	const UQPRecipe* const recipe = FindClassDefaultsOrWarn(inClass, TEXT("QPRecipe::GetProducts"));
	return recipe ? recipe->mProduct : TArray<FItemAmount>();
}

TSubclassOf<UQPItemDescriptor> UQPRecipe::GetDescriptorForRecipe(TSubclassOf<UQPRecipe> inClass)
{
	if (!inClass)
	{
		UE_LOG(LogGame, Warning, TEXT("GetDescriptorForRecipe could not get the descriptor nullpeter."));
		return nullptr;
	}
	const UQPRecipe* const defaultRecipe = inClass.GetDefaultObject();
	check(defaultRecipe);
	// A damaged save may name a recipe without products.
	const TArray<FItemAmount>& products = defaultRecipe->mProduct;
	return products.IsEmpty() ? nullptr : products[0].ItemClass;
}

TSubclassOf<UQPCustomizationRecipe> UQPRecipe::GetMaterialCustomizationRecipe(TSubclassOf<UQPRecipe> inClass)
{
	const UQPRecipe* const recipe = inClass.GetDefaultObject();
	return recipe ? recipe->mMaterialCustomizationRecipe : nullptr;
}

TArray<EEvents> UQPRecipe::GetRelevantEvents(TSubclassOf<UQPRecipe> inClass)
{
	const UQPRecipe* const recipe = FindClassDefaultsOrWarn(inClass, TEXT("QPRecipe::GetRelevantEvents"));
	return recipe ? recipe->mRelevantEvents : TArray<EEvents>();
}

float UQPRecipe::GetManufacturingDuration(TSubclassOf<UQPRecipe> inClass)
{
	const UQPRecipe* const recipe = FindClassDefaultsOrWarn(inClass, TEXT("QPRecipe::GetManufacturingDuration"));
	return recipe ? recipe->GetManufacturingDuration() : 0;
}

float UQPRecipe::GetManualManufacturingDuration(TSubclassOf<UQPRecipe> inClass)
{
	const UQPRecipe* const recipe = FindClassDefaultsOrWarn(inClass, TEXT("QPRecipe::GetManualManufacturingDuration"));
	return recipe ? recipe->GetManualManufacturingDuration() : 0;
}

TArray<TSubclassOf<UObject>> UQPRecipe::GetProducedIn(TSubclassOf<UQPRecipe> inClass)
{
	TArray<TSubclassOf<UObject>> producers;
	if (const UQPRecipe* const recipe = FindClassDefaultsOrWarn(inClass, TEXT("QPRecipe::GetProducedIn")))
	{
		recipe->GetProducedIn(producers);
	}
	return producers;
}

void UQPRecipe::GetProducedIn(TArray<TSubclassOf<UObject>>& out_producers) const
{
	for (const TSoftClassPtr<UObject>& producer : mProducedIn)
	{
		if (UClass* const loaded = producer.Get())
		{
			out_producers.Add(loaded);
		}
	}
}

bool UQPRecipe::IsProducedIn(TSubclassOf<UQPRecipe> inClass, TSubclassOf<UObject> producer)
{
	const UQPRecipe* const recipe = FindClassDefaultsOrWarn(inClass, TEXT("QPRecipe::IsProducedIn"));
	return recipe && producer &&
		   recipe->mProducedIn.ContainsByPredicate(
			   [&](const TSoftClassPtr<UObject>& known) { return producer->IsChildOf(known.Get()); });
}

bool UQPRecipe::HasAnyProducers(TSubclassOf<UQPRecipe> inClass)
{
	const UQPRecipe* const recipe = FindClassDefaultsOrWarn(inClass, TEXT("QPRecipe::HasAnyProducers"));
	return recipe && recipe->mProducedIn.Num() > 0;
}

bool UQPRecipe::IsRecipeAffordable(const AQPCharacterPlayer* player, TSubclassOf<UQPRecipe> inClass)
{
	const AQPCentralStorageSubsystem* const storage = AQPCentralStorageSubsystem::Get(player->GetWorld());
	const auto isMissing = [&](const FItemAmount& ingredient)
	{
		const int32 stored = storage ? storage->GetNumItemsFromCentralStorage(ingredient.ItemClass) : 0;
		return stored + player->GetInventory()->GetNumItems(ingredient.ItemClass) < ingredient.Amount;
	};
	return !GetIngredients(inClass).ContainsByPredicate(isMissing);
}

FText UQPRecipe::GetRecipeName(TSubclassOf<UQPRecipe> inClass)
{
	const UQPRecipe* const recipe = FindClassDefaultsOrWarn(inClass, TEXT("QPRecipe::GetRecipeName"));
	return recipe ? recipe->GetDisplayName() : FText::FromString(TEXT("N/A"));
}

FText UQPRecipe::GetDisplayName() const
{
	if (mDisplayNameOverride)
	{
		return mDisplayName;
	}
	return mProduct.Num() > 0 ? UQPItemDescriptor::GetItemName(mProduct[0].ItemClass) : FText::FromString(TEXT("N/A"));
}

TSubclassOf<UQPItemCategory> UQPRecipe::GetCategory(TSubclassOf<UQPRecipe> inClass)
{
	const UQPRecipe* const recipe = FindClassDefaults(inClass, TEXT("QPRecipe::GetCategory"));
	if (!recipe || recipe->mOverriddenCategory || recipe->mProduct.Num() == 0)
	{
		return recipe ? recipe->mOverriddenCategory : nullptr;
	}
	const TSubclassOf<UQPItemCategory> category = UQPItemDescriptor::GetCategory(recipe->mProduct[0].ItemClass).Get();
	if (!category)
	{
		UE_LOG(LogGame, VeryVerbose, TEXT("QPRecipe::GetCategory: couldn't get item category for %s"), *inClass->GetName());
	}
	return category;
}

float UQPRecipe::GetManufacturingMenuPriority(TSubclassOf<UQPRecipe> inClass)
{
	const UQPRecipe* const recipe = FindClassDefaultsOrWarn(inClass, TEXT("QPRecipe::GetManufacturingMenuPriority"));
	return recipe ? recipe->mManufacturingMenuPriority : 0;
}

void UQPRecipe::SortByManufacturingMenuPriority(TArray<TSubclassOf<UQPRecipe>>& recipes)
{
	recipes.Sort(
		[](const TSubclassOf<UQPRecipe>& A, const TSubclassOf<UQPRecipe>& B)
		{
			check(A);
			check(B);
			return GetManufacturingMenuPriority(A) < GetManufacturingMenuPriority(B);
		});
}

void UQPRecipe::SortByName(TArray<TSubclassOf<UQPRecipe>>& recipes)
{
	recipes.Sort(
		[](const TSubclassOf<UQPRecipe>& A, const TSubclassOf<UQPRecipe>& B)
		{
			check(A);
			check(B);
			return GetRecipeName(A).CompareToCaseIgnored(GetRecipeName(B)) < 0;
		});
}
