#pragma once

#include "Machines/QPBuildableFactory.h"
#include "Recipes/QPRecipeProducerInterface.h"
#include "QPBuildableManufacturer.generated.h"

class UQPPipeConnectionComponent;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnNewRecipeDelegate, TSubclassOf<UQPRecipe>, newRecipe);

/**
 * Makes products from ingredients by a recipe.
 *
 * Input slot i holds ingredient i, and output slot i holds product i. Each connection uses one slot. The last output slot always stays
 * empty, because belt outputs that have no product use it.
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

	// Recipe, game thread only

	/** The input inventory has to be empty, see MoveOrDropInputInventory. Server only. */
	UFUNCTION(BlueprintCallable)
	void SetRecipe(TSubclassOf<UQPRecipe> recipe);
	/** Server only. Sets a recipe for the player, who gets the machine's items. Returns false if the recipe is not available. */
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
	/** Moves the contents to the player's inventory. The rest goes into a crate. Returns false if the player is null. */
	virtual bool MoveOrDropInputInventory(AQPCharacterPlayer* player);
	virtual bool MoveOrDropOutputInventory(AQPCharacterPlayer* player);
	void ClearInputInventoryItems();
	void ClearOutputInventoryItems();

	// Copying the recipe, potential and production boost to other manufacturers (QPManufacturerClipboard.cpp)

	bool CanUseFactoryClipboard_Implementation() override { return true; }
	TSubclassOf<UQPFactoryClipboardSettings> GetClipboardSettingsClass_Implementation() override;
	UQPFactoryClipboardSettings* CopySettings_Implementation() override;
	/** Called on the computer of the player who pastes. */
	bool PasteSettings_Implementation(UQPFactoryClipboardSettings* settings) override;

	// Production cycle

	UFUNCTION(BlueprintPure)
	float GetManufacturingSpeed() const { return mManufacturingSpeed; }
	bool CanProduce_Implementation() const override;
	/** True if the output inventory has room for the products of the next cycle. Works on server and clients. */
	virtual bool HasOutputSpace() const;
	float GetProductionProgress() const override { return mCurrentManufacturingProgress; }
	float GetProductionCycleTime() const override;
	float GetDefaultProductionCycleTime() const override { return GetProductionCycleTimeForRecipe(mCurrentRecipe); }
	float GetProductionCycleTimeForRecipe(TSubclassOf<UQPRecipe> recipe) const override;
	float CalcProductionCycleTimeForPotential(float potential) const override;
	void Factory_CollectInput_Implementation() override;
	void Factory_PullPipeInput_Implementation(float dt) override;
	void Factory_PushPipeOutput_Implementation(float dt) override;

	/** Broadcast on server and clients. */
	UPROPERTY(BlueprintAssignable)
	FOnNewRecipeDelegate mCurrentRecipeChanged;

private:
	// Cached values that are needed in each factory tick. Only calculated again when a slot has changed
	bool mHasIngredientsCached = false;
	bool mHasOutputSpaceCached = false;
	/** One bit for each input slot that has room for more items from belts. */
	uint32 mSlotsWithRoomCached = 0;

protected:
	void Factory_TickProducing(float dt) override;
	void SetCurrentProductionBoost(float newCurrentProductionBoost) override;
	virtual void Factory_ConsumeIngredients();
	virtual bool HasRequiredIngredients() const;

	/** Finds the connections, and creates an inventory slot for each of them. Server only. */
	virtual void CreateInventories();
	/** Assign the connections to the items of the recipe. Return false if there are too few connections. */
	virtual bool AssignInputAccessIndices(TSubclassOf<UQPRecipe> recipe);
	virtual bool AssignOutputAccessIndices(TSubclassOf<UQPRecipe> recipe);
	virtual void SetUpInventoryFilters();
	UFUNCTION()
	virtual void OnRep_CurrentRecipe();

	/** Default object of the current recipe, or null. */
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
	/** Assigns a free connection to the slot: belts for solid items, pipes for others. Returns false if none is left. */
	bool AssignSlot(int32 slot, TSubclassOf<UQPItemDescriptor> item, UQPInventoryComponent& inventory,
		TArrayView<UQPFactoryConnectionComponent*>& inout_belts, TArrayView<UQPPipeConnectionComponent*>& inout_pipes) const;
	/** Removes the assignment of slots to connections. Belt outputs get an always empty slot, so that no items leave the machine. */
	void ClearAccessIndices();
	/** Restricts each slot to the matching item of the recipe. Moves other items into a crate, and deletes other fluids. */
	void FilterSlots(UQPInventoryComponent& inventory, const TArray<FItemAmount>& items, const TCHAR* side) const;
	void ForgetRecipe();
	void SendRecipeTelemetry() const;
	void UpdateCaches();
	void OnInputChanged(int32 slot);
	void OnOutputChanged(int32 slot);

	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_CurrentRecipe)
	TSubclassOf<UQPRecipe> mCurrentRecipe;
	/** Fractions of products that the production boost has added. They are kept until they add up to a whole product. */
	UPROPERTY(SaveGame)
	TArray<float> mCurrentRecipeRemnants;
};
