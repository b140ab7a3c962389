#include "Progression/QPResearchRecipe.h"

#include "Common/QPClassDefaults.h"
#include "Items/QPItemDescriptor.h"
#include "Misc/PackageName.h"
#include "Progression/QPSchematic.h"
#include "Saving/VarnholtCustomVersion.h"
#include "Serialization/Archive.h"
#include "UObject/Package.h"
#include "UObject/PrimaryAssetId.h"

FPrimaryAssetId UQPResearchRecipe::GetPrimaryAssetId() const
{
	return FPrimaryAssetId(StaticClass()->GetFName(), FName(*FPackageName::GetShortName(GetPackage()->GetName())));
}

void UQPResearchRecipe::Serialize(FArchive& archive)
{
	Super::Serialize(archive);
	archive.UsingCustomVersion(FVarnholtCustomVersion::GUID);
}

FText UQPResearchRecipe::GetDisplayName() const
{
	return mIngredients.IsEmpty() ? FText::FromString(TEXT("N/A")) : UQPItemDescriptor::GetItemName(mIngredients[0].ItemClass);
}

float UQPResearchRecipe::GetResearchTime(TSubclassOf<UQPResearchRecipe> inClass)
{
	const UQPResearchRecipe* const recipe = FindClassDefaultsOrWarn(inClass, TEXT("QPResearchRecipe::GetResearchTime"));
	return recipe ? recipe->mManufactoringDuration : -1.f;
}

TArray<TSubclassOf<UQPItemDescriptor>> UQPResearchRecipe::GetResearchTriggerItems(TSubclassOf<UQPResearchRecipe> inClass)
{
	const UQPResearchRecipe* const recipe = FindClassDefaultsOrWarn(inClass, TEXT("QPResearchRecipe::GetResearchTriggerItems"));
	return recipe ? recipe->mTriggerItems : TArray<TSubclassOf<UQPItemDescriptor>>();
}

bool UQPResearchRecipe::IsResearchRepeatable(TSubclassOf<UQPResearchRecipe> inClass)
{
	const UQPResearchRecipe* const recipe = FindClassDefaultsOrWarn(inClass, TEXT("QPResearchRecipe::IsResearchRepeatable"));
	return recipe && recipe->mIsRepeatable;
}

bool UQPResearchRecipe::IsExcludedFromBuild(TSubclassOf<UQPResearchRecipe> inClass)
{
	FindClassDefaultsOrWarn(inClass, TEXT("QPResearchRecipe::IsExcludedFromBuild"));
	return false;
}

TArray<TSubclassOf<UQPSchematic>> UQPResearchRecipe::GetRewardedSchematics() const
{
	TArray<TSubclassOf<UQPSchematic>> schematics;
	for (const TSoftClassPtr<UQPSchematic>& entry : mUnlockedSchematics)
	{
		const TSubclassOf<UQPSchematic> schematic = entry.Get();
		if (schematic && UQPSchematic::IsIncludedInBuild(schematic))
		{
			schematics.Add(schematic);
		}
	}
	return schematics;
}

TArray<TSubclassOf<UQPResearchRecipe>> UQPResearchRecipe::GetRewardedResearchRecipes() const
{
	TArray<TSubclassOf<UQPResearchRecipe>> recipes;
	for (const TSoftClassPtr<UQPResearchRecipe>& entry : mUnlockedResearch)
	{
		const TSubclassOf<UQPResearchRecipe> recipe = entry.Get();
		if (recipe && !IsExcludedFromBuild(recipe))
		{
			recipes.Add(recipe);
		}
	}
	return recipes;
}

FResearchRecipeReward UQPResearchRecipe::GetResearcResults(TSubclassOf<UQPResearchRecipe> inClass)
{
	FResearchRecipeReward reward;
	const UQPResearchRecipe* const recipe = FindClassDefaultsOrWarn(inClass, TEXT("QPResearchRecipe::GetResearcResults"));
	if (!recipe || recipe->mRewardUsesDropPackage)
	{
		return reward;
	}
	reward.Products = recipe->mProduct;
	reward.Schematics = recipe->GetRewardedSchematics();
	reward.ResearchRecipes = recipe->GetRewardedResearchRecipes();
	// The rewards of a repeatable recipe contain the recipe itself once, so that players can research it again.
	const int32 last = reward.ResearchRecipes.FindLast(inClass);
	for (int32 index = reward.ResearchRecipes.Num() - 1; index >= 0; --index)
	{
		if (reward.ResearchRecipes[index] == inClass && (index != last || !recipe->mIsRepeatable))
		{
			reward.ResearchRecipes.RemoveAt(index);
		}
	}
	if (recipe->mIsRepeatable && last == INDEX_NONE)
	{
		reward.ResearchRecipes.Add(inClass);
	}
	return reward;
}
