#pragma once

#include "Machines/QPBuildableManufacturer.h"
#include "QPBuildableAutomatedWorkBench.generated.h"

/**
 * Crafts the first product of its recipe from items that players put into its inventory.
 *
 * The ingredients may be in any slot. Connections to belts or pipes are not necessary.
 */
UCLASS()
class VARNHOLT_API AQPBuildableAutomatedWorkBench : public AQPBuildableManufacturer
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintCallable)
	void SetManufacturingSpeed(float newManufacturingSpeed);

protected:
	void CreateInventories() override;
	bool AssignInputAccessIndices(TSubclassOf<UQPRecipe> recipe) override { return true; }
	bool AssignOutputAccessIndices(TSubclassOf<UQPRecipe> recipe) override { return true; }
	void SetUpInventoryFilters() override;
	bool HasRequiredIngredients() const override;
	bool HasOutputSpace() const override;
	void Factory_ConsumeIngredients() override;

	UPROPERTY(EditDefaultsOnly)
	int32 mInputInventorySize = 4;
};
