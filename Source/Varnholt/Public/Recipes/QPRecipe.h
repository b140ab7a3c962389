#pragma once

#include "Common/QPEvents.h"
#include "CoreMinimal.h"
#include "Inventory/QPInventoryTypes.h"
#include "Templates/SubclassOf.h"
#include "UObject/SoftObjectPtr.h"
#include "QPRecipe.generated.h"

class AQPCharacterPlayer;
class UQPCustomizationRecipe;
class UQPItemCategory;

/**
 * A recipe: its ingredients, products, duration and producers. The game content has a subclass for each recipe. There are no instances.
 *
 * Code passes the class to the static functions, on any thread. For null, they log a message and return an empty value.
 */
UCLASS(Blueprintable)
class VARNHOLT_API UQPRecipe : public UObject
{
	GENERATED_BODY()
public:
	/** Returns the ingredients of the recipe, followed by those of mMaterialCustomizationRecipe. The same item may occur twice. */
	UFUNCTION(BlueprintPure)
	static TArray<FItemAmount> GetIngredients(TSubclassOf<UQPRecipe> inClass);
	/** The first one is the main product. */
	UFUNCTION(BlueprintPure)
	static TArray<FItemAmount> GetProducts(TSubclassOf<UQPRecipe> inClass);
	/** Returns the item descriptor of the main product. Must not be called for a recipe without products. */
	UFUNCTION(BlueprintPure)
	static TSubclassOf<UQPItemDescriptor> GetDescriptorForRecipe(TSubclassOf<UQPRecipe> inClass);
	UFUNCTION(BlueprintPure)
	static TSubclassOf<UQPCustomizationRecipe> GetMaterialCustomizationRecipe(TSubclassOf<UQPRecipe> inClass);
	UFUNCTION(BlueprintPure)
	static TArray<EEvents> GetRelevantEvents(TSubclassOf<UQPRecipe> inClass);

	/** Seconds for one cycle of a machine. */
	UFUNCTION(BlueprintPure)
	static float GetManufacturingDuration(TSubclassOf<UQPRecipe> inClass);
	/** Seconds for crafting by hand. */
	UFUNCTION(BlueprintPure)
	static float GetManualManufacturingDuration(TSubclassOf<UQPRecipe> inClass);

	// Producers: machines, the build gun, the workbench. Classes that are not loaded are left out

	UFUNCTION(BlueprintPure)
	static TArray<TSubclassOf<UObject>> GetProducedIn(TSubclassOf<UQPRecipe> inClass);
	/** Returns true if the recipe can be produced in this class or in one of its base classes. */
	UFUNCTION(BlueprintPure)
	static bool IsProducedIn(TSubclassOf<UQPRecipe> inClass, TSubclassOf<UObject> producer);
	/** Returns true if the recipe has a producer, even if the producer's class is not loaded. */
	UFUNCTION(BlueprintPure)
	static bool HasAnyProducers(TSubclassOf<UQPRecipe> inClass);

	/** Returns true if inventory and central storage together contain each ingredient. */
	UFUNCTION(BlueprintPure)
	static bool IsRecipeAffordable(const AQPCharacterPlayer* player, TSubclassOf<UQPRecipe> inClass);

	// Name, category and order in menus

	UFUNCTION(BlueprintPure)
	static FText GetRecipeName(TSubclassOf<UQPRecipe> inClass);
	UFUNCTION(BlueprintPure)
	static TSubclassOf<UQPItemCategory> GetCategory(TSubclassOf<UQPRecipe> inClass);
	UFUNCTION(BlueprintPure)
	static float GetManufacturingMenuPriority(TSubclassOf<UQPRecipe> inClass);
	/** Sorts by menu priority. The order of recipes with the same priority is undefined. Null entries are not allowed. */
	UFUNCTION(BlueprintCallable)
	static void SortByManufacturingMenuPriority(TArray<TSubclassOf<UQPRecipe>>& recipes);
	/** Sorts by display name, ignoring case. Null entries are not allowed. */
	UFUNCTION(BlueprintCallable)
	static void SortByName(TArray<TSubclassOf<UQPRecipe>>& recipes);

	// Getters for code that already has the default object of a recipe

	float GetManufacturingDuration() const { return mManufactoringDuration; }
	float GetManualManufacturingDuration() const { return mManufactoringDuration * mManualManufacturingMultiplier; }
	float GetPowerConsumptionConstant() const { return mVariablePowerConsumptionConstant; }
	float GetPowerConsumptionFactor() const { return mVariablePowerConsumptionFactor; }
	const TArray<FItemAmount>& GetProducts() const { return mProduct; }
	/** Ingredients of the recipe itself, without those of mMaterialCustomizationRecipe. */
	const TArray<FItemAmount>& GetOwnIngredients() const { return mIngredients; }
	/** Appends the producers that are loaded. */
	void GetProducedIn(TArray<TSubclassOf<UObject>>& out_producers) const;
	virtual FText GetDisplayName() const;

protected:
	/** False to use the name of the main product. */
	UPROPERTY(EditDefaultsOnly)
	bool mDisplayNameOverride = false;
	UPROPERTY(EditDefaultsOnly)
	FText mDisplayName;
	UPROPERTY(EditDefaultsOnly)
	TArray<FItemAmount> mIngredients;
	UPROPERTY(EditDefaultsOnly)
	TArray<FItemAmount> mProduct;
	/** If null, the category of the main product is used. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPItemCategory> mOverriddenCategory;
	/** Lower values come first. */
	UPROPERTY(EditDefaultsOnly)
	float mManufacturingMenuPriority = 0;
	UPROPERTY(EditDefaultsOnly)
	float mManufactoringDuration = 1;
	UPROPERTY(EditDefaultsOnly)
	float mManualManufacturingMultiplier = 1;
	UPROPERTY(EditDefaultsOnly)
	TArray<TSoftClassPtr<UObject>> mProducedIn;
	/** Recipe of the material from which a building is made, or null. GetIngredients also returns the ingredients of this recipe. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPCustomizationRecipe> mMaterialCustomizationRecipe;
	/** Seasonal events during which the recipe exists. If empty, the recipe always exists. */
	UPROPERTY(EditDefaultsOnly)
	TArray<EEvents> mRelevantEvents;
	/**
	 * For machines whose power consumption varies. During this recipe, the consumption is multiplied by the factor, and the constant is
	 * added.
	 */
	UPROPERTY(EditDefaultsOnly)
	float mVariablePowerConsumptionConstant = 0;
	UPROPERTY(EditDefaultsOnly)
	float mVariablePowerConsumptionFactor = 1;
};
