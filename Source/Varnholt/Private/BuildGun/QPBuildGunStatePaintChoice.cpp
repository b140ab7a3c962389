// Selection of the customization

#include "Buildables/QPBuildable.h"
#include "BuildGun/QPBuildGun.h"
#include "BuildGun/QPBuildGunStatePaint.h"
#include "Customization/QPCustomizationRecipe.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "Recipes/QPRecipe.h"
#include "Recipes/QPRecipeManager.h"

void UQPBuildGunStatePaint::SetActiveRecipe(TSubclassOf<UQPCustomizationRecipe> customizationRecipe)
{
	if (customizationRecipe)
	{
		mActiveRecipe = customizationRecipe;
		SetActiveCustomization(UQPCustomizationRecipe::GetCustomizationDescriptor(customizationRecipe));
		GetBuildGun()->mOnRecipeChanged.Broadcast(customizationRecipe.Get());
	}
}

void UQPBuildGunStatePaint::SetActiveCustomization(TSubclassOf<UQPFactoryCustomizationDescriptor> customizationDesc)
{
	ForgetTarget();
	if (!customizationDesc)
	{
		return;
	}
	// Each setter stores null if the descriptor is of another kind. So only one customization stays set.
	SetActiveSwatchDesc(customizationDesc.Get());
	SetActivePatternDesc(customizationDesc.Get());
	SetActiveMaterialDesc(customizationDesc.Get());
	SetActiveSkinDesc(customizationDesc.Get());
	TellServerOfChoice();
}

void UQPBuildGunStatePaint::TellServerOfChoice()
{
	if (!HasAuthority())
	{
		Server_SetChoice(GetActiveCustomization(), mCurrentCustomizeClassFilter);
	}
}

TSubclassOf<UQPFactoryCustomizationDescriptor> UQPBuildGunStatePaint::GetActiveCustomization() const
{
	UClass* chosen = mActiveColorSwatch;
	for (UClass* const other : {mActivePatternDesc.Get(), mActiveMaterialDesc.Get(), mActiveSkinDesc.Get()})
	{
		chosen = chosen ? chosen : other;
	}
	return chosen;
}

void UQPBuildGunStatePaint::Server_SetChoice_Implementation(
	TSubclassOf<UQPFactoryCustomizationDescriptor> customizationDesc, TSubclassOf<AActor> classFilter)
{
	mCurrentCustomizeClassFilter = classFilter;
	if (!customizationDesc)
	{
		ClearAllCustomizations();
	}
	const AQPRecipeManager* const recipes = AQPRecipeManager::Get(GetWorld());
	if (!customizationDesc || !recipes || IsCustomizationActive(customizationDesc))
	{
		return;
	}
	// Selects an available recipe that gives this customization. The player pays the price of this recipe.
	TArray<TSubclassOf<UQPCustomizationRecipe>> available;
	recipes->GetAllAvailableCustomizationRecipes(available);
	const TSubclassOf<UQPCustomizationRecipe>* const recipe =
		available.FindByPredicate([&](const TSubclassOf<UQPCustomizationRecipe>& known)
			{ return UQPCustomizationRecipe::GetCustomizationDescriptor(known) == customizationDesc; });
	if (recipe)
	{
		SetActiveRecipe(*recipe);
	}
}

void UQPBuildGunStatePaint::SetActiveSwatchDesc(TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> swatchDesc)
{
	if (mActiveColorSwatch != swatchDesc)
	{
		mActiveColorSwatch = swatchDesc;
		mIsSwatchHitValid = false;
		mHasCustomizationChanged = true;
		OnSwatchDescriptorChanged(swatchDesc);
	}
}

void UQPBuildGunStatePaint::SetActivePatternDesc(TSubclassOf<UQPFactoryCustomizationDescriptor_Pattern> patternDesc)
{
	if (mActivePatternDesc != patternDesc)
	{
		mActivePatternDesc = patternDesc;
		mIsPatternHitValid = false;
		mHasCustomizationChanged = true;
		OnPatternDescriptorChanged(patternDesc);
	}
}

void UQPBuildGunStatePaint::SetActiveMaterialDesc(TSubclassOf<UQPFactoryCustomizationDescriptor_Material> materialDesc)
{
	if (mActiveMaterialDesc != materialDesc)
	{
		mActiveMaterialDesc = materialDesc;
		mIsMaterialHitValid = false;
		mHasCustomizationChanged = true;
		OnMaterialDescriptorChanged(materialDesc);
	}
}

void UQPBuildGunStatePaint::SetActiveSkinDesc(TSubclassOf<UQPFactoryCustomizationDescriptor_Skin> skinDesc)
{
	if (mActiveSkinDesc != skinDesc)
	{
		mActiveSkinDesc = skinDesc;
		mIsSkinHitValid = false;
		mHasCustomizationChanged = true;
		OnSkinDescriptorChanged(skinDesc);
	}
}

void UQPBuildGunStatePaint::ClearAllCustomizations()
{
	SetActiveSwatchDesc(nullptr);
	SetActivePatternDesc(nullptr);
	SetActiveMaterialDesc(nullptr);
	SetActiveSkinDesc(nullptr);
	TellServerOfChoice();
}

bool UQPBuildGunStatePaint::IsCustomizationActive(TSubclassOf<UQPFactoryCustomizationDescriptor> customization) const
{
	const UClass* const type = customization;
	return type && (type == mActiveColorSwatch.Get() || type == mActivePatternDesc.Get() || type == mActiveMaterialDesc.Get() ||
					   type == mActiveSkinDesc.Get());
}

void UQPBuildGunStatePaint::RemoveCustomization(TSubclassOf<UQPFactoryCustomizationDescriptor> customization)
{
	// Clears everything, because only one kind of customization is active at a time.
	if (IsCustomizationActive(customization))
	{
		ClearAllCustomizations();
	}
}

TArray<FItemAmount> UQPBuildGunStatePaint::GetCustomizationCost() const
{
	const AQPBuildGun* const gun = GetBuildGun();
	return mActiveRecipe && !gun->IsBuildingFree() ? UQPRecipe::GetIngredients(mActiveRecipe.Get()) : TArray<FItemAmount>();
}

void UQPBuildGunStatePaint::SetCustomizeClassFilter(AActor* actorToFilter)
{
	const TSubclassOf<AActor> type = actorToFilter ? actorToFilter->GetClass() : nullptr;
	if (!type && !mCurrentCustomizeClassFilter)
	{
		return;
	}
	mCurrentCustomizeClassFilter = type == mCurrentCustomizeClassFilter ? nullptr : type;
	TellServerOfChoice();
	OnCustomizeFilterChanged.Broadcast(mCurrentCustomizeClassFilter, GetBuiltWithDescriptor(actorToFilter));
}
