#pragma once

#include "Recipes/QPRecipe.h"
#include "QPCustomizationRecipe.generated.h"

class UQPFactoryCustomizationDescriptor;

/** Changes the look of a building instead of making something. */
UCLASS(Blueprintable)
class VARNHOLT_API UQPCustomizationRecipe : public UQPRecipe
{
	GENERATED_BODY()
public:
	/** What it unlocks and applies, if anything. */
	UFUNCTION(BlueprintPure)
	static TSubclassOf<UQPFactoryCustomizationDescriptor> GetCustomizationDescriptor(TSubclassOf<UQPCustomizationRecipe> inClass);
	UFUNCTION(BlueprintPure)
	static float GetCustomizationDescMenuPriority(TSubclassOf<UQPCustomizationRecipe> inClass);

protected:
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPFactoryCustomizationDescriptor> mCustomizationDesc;
};
