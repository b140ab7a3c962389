#pragma once

#include "Machines/QPBuildableFactory.h"
#include "Recipes/QPRecipeProducerInterface.h"
#include "QPBuildableManufacturer.generated.h"

class UQPPipeConnectionComponent;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnNewRecipeDelegate, TSubclassOf<UQPRecipe>, newRecipe);

/**
 * Makes the products of one recipe out of its ingredients.
 *
 * Slot i of the input is for ingredient i, slot i of the output for product i, and each connection serves one slot. The last slot of
 * the output stays empty: belts that have nothing to carry point at it.
 */
UCLASS()
class VARNHOLT_API AQPBuildableManufacturer : public AQPBuildableFactory, public IQPRecipeProducerInterface
{
	GENERATED_BODY()
public:
	AQPBuildableManufacturer(const FObjectInitializer& initializer = FObjectInitializer::Get());

	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void GetConditionalReplicatedProps(TArray<FQPCondReplicatedProperty>& out_properties) const override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	// Its recipe. Game thread.

	/** Server. The input has to be empty: see MoveOrDropInputInventory. */
	UFUNCTION(BlueprintCallable)
	void SetRecipe(TSubclassOf<UQPRecipe> recipe);
	/** The same for a player's wish: they get the contents first. False for recipes that are not available here. Server. */
	bool ChangeRecipeFor(AQPCharacterPlayer* player, TSubclassOf<UQPRecipe> recipe);
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPRecipe> GetCurrentRecipe() const { return mCurrentRecipe; }
	UFUNCTION(BlueprintCallable)
	void GetAvailableRecipes(TArray<TSubclassOf<UQPRecipe>>& out_recipes) const;
	bool IsConfigured() const override { return mCachedRecipe != nullptr; }
	TSubclassOf<UQPItemDescriptor> GetRecipeProducerItemDescriptor_Implementation(UObject* worldContext) const override;

	UFUNCTION(BlueprintPure)
	UQPInventoryComponent* GetInputInventory() const { return mInputInventory; }
	UFUNCTION(BlueprintPure)
	UQPInventoryComponent* GetOutputInventory() const { return mOutputInventory; }
	bool HasAnyInputConnetions() const { return !mFactoryInputConnections.IsEmpty() || !mPipeInputConnections.IsEmpty(); }
	/** The player gets the contents, or finds them in a crate. False for nobody. */
	virtual bool MoveOrDropInputInventory(AQPCharacterPlayer* player);
	virtual bool MoveOrDropOutputInventory(AQPCharacterPlayer* player);
	void ClearInputInventoryItems();
	void ClearOutputInventoryItems();

	// Players copy recipe, speed and yield to other manufacturers (QPManufacturerClipboard.cpp).

	bool CanUseFactoryClipboard_Implementation() override { return true; }
	TSubclassOf<UQPFactoryClipboardSettings> GetClipboardSettingsClass_Implementation() override;
	UQPFactoryClipboardSettings* CopySettings_Implementation() override;
	/** On the machine of the player who does it. */
	bool PasteSettings_Implementation(UQPFactoryClipboardSettings* settings) override;

	// Its cycle.

	UFUNCTION(BlueprintPure)
	float GetManufacturingSpeed() const { return mManufacturingSpeed; }
	bool CanProduce_Implementation() const override;
	/** For what the recipe makes next. Every machine. */
	virtual bool HasOutputSpace() const;
	float GetProductionProgress() const override { return mCurrentManufacturingProgress; }
	float GetProductionCycleTime() const override;
	float GetDefaultProductionCycleTime() const override { return GetProductionCycleTimeForRecipe(mCurrentRecipe); }
	float GetProductionCycleTimeForRecipe(TSubclassOf<UQPRecipe> recipe) const override;
	float CalcProductionCycleTimeForPotential(float potential) const override;
	void Factory_CollectInput_Implementation() override;
	void Factory_PullPipeInput_Implementation(float dt) override;
	void Factory_PushPipeOutput_Implementation(float dt) override;

	/** Every machine. */
	UPROPERTY(BlueprintAssignable)
	FOnNewRecipeDelegate mCurrentRecipeChanged;

private:
	// Asked in every step, and worked out only after a slot has changed.
	bool mHasIngredientsCached = false;
	bool mHasOutputSpaceCached = false;
	/** A bit for each slot of the input that takes more from belts. */
	uint32 mSlotsWithRoomCached = 0;

protected:
	void Factory_TickProducing(float dt) override;
	void SetCurrentProductionBoost(float newCurrentProductionBoost) override;
	virtual void Factory_ConsumeIngredients();
	virtual bool HasRequiredIngredients() const;

	/** Finds the connections, and gives the inventories a slot for each. Server. */
	virtual void CreateInventories();
	/** False when the machine lacks connections for the recipe. */
	virtual bool AssignInputAccessIndices(TSubclassOf<UQPRecipe> recipe);
	virtual bool AssignOutputAccessIndices(TSubclassOf<UQPRecipe> recipe);
	virtual void SetUpInventoryFilters();
	UFUNCTION()
	virtual void OnRep_CurrentRecipe();

	/** Of the current recipe; null without one. */
	const UQPRecipe* mCachedRecipe = nullptr;
	UPROPERTY(EditDefaultsOnly)
	float mManufacturingSpeed = 1;
	UPROPERTY(SaveGame)
	float mCurrentManufacturingProgress = 0;
	UPROPERTY(SaveGame)
	TObjectPtr<UQPInventoryComponent> mInputInventory;
	UPROPERTY(SaveGame)
	TObjectPtr<UQPInventoryComponent> mOutputInventory;
	TArray<UQPPipeConnectionComponent*> mPipeInputConnections;
	TArray<UQPFactoryConnectionComponent*> mFactoryOutputConnections;
	TArray<UQPPipeConnectionComponent*> mPipeOutputConnections;

private:
	/** Gives the next free connection of the right kind the item's slot. */
	bool AssignSlot(int32 slot, TSubclassOf<UQPItemDescriptor> item, UQPInventoryComponent& inventory,
		TArrayView<UQPFactoryConnectionComponent*>& inout_belts, TArrayView<UQPPipeConnectionComponent*>& inout_pipes) const;
	/** No connection serves a slot; outputs point at the last one. */
	void ClearAccessIndices();
	/** Each slot takes its item alone. What lies there and is something else is gone. */
	void FilterSlots(UQPInventoryComponent& inventory, const TArray<FItemAmount>& items, const TCHAR* side) const;
	void ForgetRecipe();
	void SendRecipeTelemetry() const;
	/** What the steps ask of the inventories. */
	void UpdateCaches();
	void OnInputChanged(int32 slot);
	void OnOutputChanged(int32 slot);

	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_CurrentRecipe)
	TSubclassOf<UQPRecipe> mCurrentRecipe;
	/** What a boosted yield leaves over of each product, until it is a whole one. */
	UPROPERTY(SaveGame)
	TArray<float> mCurrentRecipeRemnants;
};
