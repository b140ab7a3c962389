#pragma once

#include "Recipes/QPRecipe.h"
#include "QPCustomizationRecipe.generated.h"

class UQPFactoryCustomizationDescriptor;

/** A recipe that changes the look of a building instead of making an item. */
UCLASS(Blueprintable)
class VARNHOLT_API UQPCustomizationRecipe : public UQPRecipe
{
	GENERATED_BODY()
public:
	/** Customization that the recipe unlocks and applies, or null. */
	UFUNCTION(BlueprintPure)
	static TSubclassOf<UQPFactoryCustomizationDescriptor> GetCustomizationDescriptor(TSubclassOf<UQPCustomizationRecipe> inClass);
	UFUNCTION(BlueprintPure)
	static float GetCustomizationDescMenuPriority(TSubclassOf<UQPCustomizationRecipe> inClass);

protected:
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPFactoryCustomizationDescriptor> mCustomizationDesc;
};
