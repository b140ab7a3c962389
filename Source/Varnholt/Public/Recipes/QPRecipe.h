#pragma once

#include "CoreMinimal.h"
#include "Environment/QPEvents.h"
#include "Inventory/QPInventoryTypes.h"
#include "Templates/SubclassOf.h"
#include "UObject/SoftObjectPtr.h"
#include "QPRecipe.generated.h"

class AQPCharacterPlayer;
class UQPCustomizationRecipe;
class UQPItemCategory;

/**
 * What goes in, what comes out, how long it takes, and who can do it. Content declares a class for each recipe and fills its
 * defaults; nobody makes objects of it.
 *
 * Code passes the class and asks the static functions, on any thread. Null is told in the log and answered with nothing.
 */
UCLASS(Blueprintable)
class VARNHOLT_API UQPRecipe : public UObject
{
	GENERATED_BODY()
public:
	/** The recipe's ingredients, then those of its material. Two entries may name the same item. */
	UFUNCTION(BlueprintPure)
	static TArray<FItemAmount> GetIngredients(TSubclassOf<UQPRecipe> inClass);
	/** The first one is the main product. */
	UFUNCTION(BlueprintPure)
	static TArray<FItemAmount> GetProducts(TSubclassOf<UQPRecipe> inClass);
	/** The main product, which every recipe passed here must have. */
	UFUNCTION(BlueprintPure)
	static TSubclassOf<UQPItemDescriptor> GetDescriptorForRecipe(TSubclassOf<UQPRecipe> inClass);
	UFUNCTION(BlueprintPure)
	static TSubclassOf<UQPCustomizationRecipe> GetMaterialCustomizationRecipe(TSubclassOf<UQPRecipe> inClass);
	UFUNCTION(BlueprintPure)
	static TArray<EEvents> GetRelevantEvents(TSubclassOf<UQPRecipe> inClass);

	/** Seconds for one cycle of a machine. */
	UFUNCTION(BlueprintPure)
	static float GetManufacturingDuration(TSubclassOf<UQPRecipe> inClass);
	/** Seconds by hand. */
	UFUNCTION(BlueprintPure)
	static float GetManualManufacturingDuration(TSubclassOf<UQPRecipe> inClass);

	// Who makes it: machines, the build gun, the workbench. Classes that are not loaded are not seen.

	UFUNCTION(BlueprintPure)
	static TArray<TSubclassOf<UObject>> GetProducedIn(TSubclassOf<UQPRecipe> inClass);
	/** Also true for what derives from a producer. */
	UFUNCTION(BlueprintPure)
	static bool IsProducedIn(TSubclassOf<UQPRecipe> inClass, TSubclassOf<UObject> producer);
	/** Loaded or not. */
	UFUNCTION(BlueprintPure)
	static bool HasAnyProducers(TSubclassOf<UQPRecipe> inClass);

	/** From the player's inventory and the central storage together. Each ingredient counts by itself. */
	UFUNCTION(BlueprintPure)
	static bool IsRecipeAffordable(const AQPCharacterPlayer* player, TSubclassOf<UQPRecipe> inClass);

	// In menus.

	UFUNCTION(BlueprintPure)
	static FText GetRecipeName(TSubclassOf<UQPRecipe> inClass);
	UFUNCTION(BlueprintPure)
	static TSubclassOf<UQPItemCategory> GetCategory(TSubclassOf<UQPRecipe> inClass);
	UFUNCTION(BlueprintPure)
	static float GetManufacturingMenuPriority(TSubclassOf<UQPRecipe> inClass);
	/** Equal ones end in any order. Null entries are fatal, here and below. */
	UFUNCTION(BlueprintCallable)
	static void SortByManufacturingMenuPriority(TArray<TSubclassOf<UQPRecipe>>& recipes);
	/** Ignores case. */
	UFUNCTION(BlueprintCallable)
	static void SortByName(TArray<TSubclassOf<UQPRecipe>>& recipes);

	// For those who hold the defaults already.

	float GetManufacturingDuration() const { return mManufactoringDuration; }
	float GetManualManufacturingDuration() const { return mManufactoringDuration * mManualManufacturingMultiplier; }
	float GetPowerConsumptionConstant() const { return mVariablePowerConsumptionConstant; }
	float GetPowerConsumptionFactor() const { return mVariablePowerConsumptionFactor; }
	const TArray<FItemAmount>& GetProducts() const { return mProduct; }
	/** Without those of the material. */
	const TArray<FItemAmount>& GetOwnIngredients() const { return mIngredients; }
	/** Appends the loaded producers. */
	void GetProducedIn(TArray<TSubclassOf<UObject>>& out_producers) const;
	virtual FText GetDisplayName() const;

protected:
	/** Else the recipe is called like its main product. */
	UPROPERTY(EditDefaultsOnly)
	bool mDisplayNameOverride = false;
	UPROPERTY(EditDefaultsOnly)
	FText mDisplayName;
	UPROPERTY(EditDefaultsOnly)
	TArray<FItemAmount> mIngredients;
	UPROPERTY(EditDefaultsOnly)
	TArray<FItemAmount> mProduct;
	/** Else the recipe stands where its main product does. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPItemCategory> mOverriddenCategory;
	/** Smaller comes first. */
	UPROPERTY(EditDefaultsOnly)
	float mManufacturingMenuPriority = 0;
	UPROPERTY(EditDefaultsOnly)
	float mManufactoringDuration = 1;
	UPROPERTY(EditDefaultsOnly)
	float mManualManufacturingMultiplier = 1;
	UPROPERTY(EditDefaultsOnly)
	TArray<TSoftClassPtr<UObject>> mProducedIn;
	/** Its cost comes on top. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPCustomizationRecipe> mMaterialCustomizationRecipe;
	/** With any entry, the recipe exists only while one of them is on. */
	UPROPERTY(EditDefaultsOnly)
	TArray<EEvents> mRelevantEvents;
	/** How much machines draw while they make it, for those whose draw varies. */
	UPROPERTY(EditDefaultsOnly)
	float mVariablePowerConsumptionConstant = 0;
	UPROPERTY(EditDefaultsOnly)
	float mVariablePowerConsumptionFactor = 1;
};
