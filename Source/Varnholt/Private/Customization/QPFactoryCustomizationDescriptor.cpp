#include "Customization/QPFactoryCustomizationDescriptor.h"

#include "Buildables/QPBuildable.h"
#include "Common/QPClassDefaults.h"
#include "Customization/QPCustomizationRecipe.h"
#include "Engine/Texture2D.h"

UTexture2D* UQPFactoryCustomizationDescriptor::GetIcon() const
{
	return Cast<UTexture2D>(mIcon.LoadSynchronous());
}

void UQPFactoryCustomizationDescriptor_PaintFinish::GetPaintFinishSettings(
	TSubclassOf<UQPFactoryCustomizationDescriptor_PaintFinish> paintFinish, float& out_roughness, float& out_metallic,
	bool& out_hasForcedColor, FLinearColor& out_forcedColor)
{
	const UQPFactoryCustomizationDescriptor_PaintFinish* const defaults = paintFinish.GetDefaultObject();
	out_roughness = defaults ? defaults->RoughnessValue : 0.f;
	out_metallic = defaults ? defaults->MetallicValue : 0.f;
	out_hasForcedColor = defaults && defaults->mHasForcedColor;
	out_forcedColor = defaults ? defaults->mForcedColor : FLinearColor::Black;
}

bool UQPFactoryCustomizationDescriptor_Material::AddType(TSubclassOf<AQPBuildable> inBuildable, TSubclassOf<UQPRecipe> inRecipe)
{
	check(inBuildable && inRecipe);
	TSubclassOf<UQPRecipe>& recipe = mBuildableMap.FindOrAdd(inBuildable);
	const bool isNew = recipe != inRecipe;
	recipe = inRecipe;
	return isNew;
}

bool UQPFactoryCustomizationDescriptor_Material::BuildableRecipeIsMappedTo(TSubclassOf<UQPRecipe> inRecipe) const
{
	for (const auto& [buildable, recipe] : mBuildableMap)
	{
		if (recipe == inRecipe)
		{
			return true;
		}
	}
	return false;
}

TSubclassOf<UQPFactoryCustomizationDescriptor> UQPCustomizationRecipe::GetCustomizationDescriptor(
	TSubclassOf<UQPCustomizationRecipe> inClass)
{
	const UQPCustomizationRecipe* const defaults = inClass.GetDefaultObject();
	return defaults ? defaults->mCustomizationDesc : nullptr;
}

float UQPCustomizationRecipe::GetCustomizationDescMenuPriority(TSubclassOf<UQPCustomizationRecipe> inClass)
{
	const TSubclassOf<UQPFactoryCustomizationDescriptor> descriptor = GetCustomizationDescriptor(inClass);
	return descriptor ? UQPItemDescriptor::GetMenuPriority(descriptor) : 0.f;
}
