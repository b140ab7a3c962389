#include "Machines/QPBuildableAutomatedWorkBench.h"

#include "Inventory/QPInventoryComponent.h"
#include "Recipes/QPRecipe.h"

void AQPBuildableAutomatedWorkBench::CreateInventories()
{
	mInputInventory->SetDefaultSize(mInputInventorySize);
	if (GetCurrentRecipe())
	{
		SetUpInventoryFilters();
	}
}

void AQPBuildableAutomatedWorkBench::SetUpInventoryFilters()
{
	const TArray<FItemAmount>& products = GetCurrentRecipe().GetDefaultObject()->GetProducts();
	mOutputInventory->SetAllowedItemOnIndex(0, products.IsEmpty() ? nullptr : products[0].ItemClass);
}

bool AQPBuildableAutomatedWorkBench::HasRequiredIngredients() const
{
	return mCachedRecipe && !mCachedRecipe->GetOwnIngredients().ContainsByPredicate([this](const FItemAmount& ingredient)
								{ return !mInputInventory->HasItems(ingredient.ItemClass, ingredient.Amount); });
}

bool AQPBuildableAutomatedWorkBench::HasOutputSpace() const
{
	const TArray<FItemAmount>* const products = mCachedRecipe ? &mCachedRecipe->GetProducts() : nullptr;
	// Checks IsLocked, because this function is called once more after dismantling, when the inventory is locked.
	return products && !products->IsEmpty() && !mOutputInventory->IsLocked() &&
		   mOutputInventory->HasEnoughSpaceForStack(FInventoryStack(
			   FMath::CeilToInt(float((*products)[0].Amount) * GetCurrentProductionBoost()), (*products)[0].ItemClass));
}

void AQPBuildableAutomatedWorkBench::Factory_ConsumeIngredients()
{
	for (const FItemAmount& ingredient : mCachedRecipe->GetOwnIngredients())
	{
		mInputInventory->Remove(ingredient.ItemClass, ingredient.Amount);
	}
}

void AQPBuildableAutomatedWorkBench::SetManufacturingSpeed(float newManufacturingSpeed)
{
	check(newManufacturingSpeed > 0.0f);
	mManufacturingSpeed = newManufacturingSpeed;
}
