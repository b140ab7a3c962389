#pragma once

#include "Common/QPSaveInterface.h"
#include "Common/QPSubsystem.h"
#include "Inventory/QPInventoryTypes.h"
#include "UObject/ScriptDelegates.h"
#include "QPRecipeManager.generated.h"

class AQPBuildable;
class AQPCharacterPlayer;
class UQPBuildingDescriptor;
class UQPCustomizationRecipe;
class UQPRecipe;
class UQPRecipeRCO;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FQPOnRecipeAvailableDelegate, TSubclassOf<UQPRecipe>, recipe);

/**
 * Lists all recipes that players can unlock, and the recipes that are available now.
 *
 * Only the lengths of these long lists are replicated. A client with a shorter list requests the missing entries in parts (see
 * UQPRecipeRCO).
 */
UCLASS()
class VARNHOLT_API AQPRecipeManager : public AQPSubsystem, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	static AQPRecipeManager* Get(const UWorld* world);
	UFUNCTION(BlueprintPure)
	static AQPRecipeManager* Get(const UObject* worldContext);

	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool ShouldSave_Implementation() const override { return true; }
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	// Server: available recipes

	/** Does nothing if the recipe has no producer, or belongs only to inactive seasonal events. */
	void AddAvailableRecipe(TSubclassOf<UQPRecipe> recipe);
	bool CanAddToAvailableRecipes(TSubclassOf<UQPRecipe> recipe) const;
	/** For cheats: removes all available recipes, without any notification. */
	void ResetAllRecipes();

	// Queries, on the server and on clients. Results are appended to the output arrays

	UFUNCTION(BlueprintPure)
	bool IsRecipeAvailable(TSubclassOf<UQPRecipe> recipe) const;
	UFUNCTION(BlueprintPure)
	bool IsCustomizationRecipeAvailable(TSubclassOf<UQPCustomizationRecipe> recipe) const;
	UFUNCTION(BlueprintPure)
	bool IsBuildingAvailable(TSubclassOf<AQPBuildable> buildable) const;
	/** Returns the item descriptor of an available building, or null. */
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPBuildingDescriptor> FindBuildingDescriptorByClass(TSubclassOf<AQPBuildable> buildable) const;

	const TArray<TSubclassOf<UQPRecipe>>& GetAllRecipes() const { return mAllRecipes; }
	UFUNCTION(BlueprintPure)
	void GetAllAvailableRecipes(TArray<TSubclassOf<UQPRecipe>>& out_recipes) const { out_recipes.Append(mAvailableRecipes); }
	UFUNCTION(BlueprintPure)
	void GetAllAvailableCustomizationRecipes(TArray<TSubclassOf<UQPCustomizationRecipe>>& out_recipes) const
	{
		out_recipes.Append(mAvailableCustomizationRecipes);
	}
	/** Appends the available recipes for a producer. A recipe appears twice if it lists the producer's class and a parent class. */
	UFUNCTION(BlueprintPure)
	void GetAvailableRecipesForProducer(TSubclassOf<UObject> producer, TArray<TSubclassOf<UQPRecipe>>& out_recipes) const;
	/** Appends the available recipes for a producer. Then removes all unaffordable recipes, including earlier entries of the array. */
	UFUNCTION(BlueprintPure)
	void GetAffordableRecipesForProducer(
		AQPCharacterPlayer* player, TSubclassOf<UObject> producer, TArray<TSubclassOf<UQPRecipe>>& out_recipes) const;

	/** @param availableFirst   true to return the available recipes before all other recipes */
	UFUNCTION(BlueprintPure)
	TArray<TSubclassOf<UQPRecipe>> FindRecipesByIngredient(
		TSubclassOf<UQPItemDescriptor> ingredient, bool onlyAvailableRecipes, bool availableFirst) const;
	UFUNCTION(BlueprintPure)
	TArray<TSubclassOf<UQPRecipe>> FindRecipesByProduct(
		TSubclassOf<UQPItemDescriptor> product, bool onlyAvailableRecipes, bool availableFirst) const;

	/** Client: called when the game state has received its reference to this manager. Requests the lists of recipes from the server. */
	void NotifyGameStateReadyOnClient();
	void Debug_DumpStateToLog() const;

	/** Called when a recipe becomes available on the server, and when a client receives it. */
	UPROPERTY(BlueprintAssignable)
	FQPOnRecipeAvailableDelegate mOnRecipeAvailable;

private:
	friend class UQPRecipeRCO;

	void OnSubsystemsValid();
	void PopulateAllRecipesList();
	/** Returns false if the recipe was already available. */
	bool AddToAvailableRecipes(TSubclassOf<UQPRecipe> recipe);
	/** Updates mAvailableRecipesLookup and the available buildings from mAvailableRecipes. */
	void PopulateAvailableLookups();
	void AddAvailableBuildings(TSubclassOf<UQPRecipe> recipe);
	bool ShouldAddRecipeByEvent(TSubclassOf<UQPRecipe> recipe) const;
	TArray<TSubclassOf<UQPRecipe>> FindRecipes(TArray<FItemAmount> (*getItems)(TSubclassOf<UQPRecipe>),
		TSubclassOf<UQPItemDescriptor> item, bool onlyAvailableRecipes, bool availableFirst) const;

	// Client: these functions request recipes that have not arrived yet, unless a request is pending

	UFUNCTION()
	void OnRep_NumAvailableRecipes();
	UFUNCTION()
	void OnRep_NumTotalRecipes();
	void ReceiveAvailableRecipes(const TArray<TSubclassOf<UQPRecipe>>& recipes);
	void ReceiveAllRecipes(const TArray<TSubclassOf<UQPRecipe>>& recipes);
	/** Returns the remote call object of the local player. Null until the player and the game state exist. */
	UQPRecipeRCO* FindRemoteCallObject() const;

	/** In the order in which they were unlocked. */
	UPROPERTY(SaveGame)
	TArray<TSubclassOf<UQPRecipe>> mAvailableRecipes;
	/** Contains the same recipes as mAvailableRecipes, for fast lookups. */
	UPROPERTY(Transient)
	TSet<TSubclassOf<UQPRecipe>> mAvailableRecipesLookup;
	UPROPERTY(ReplicatedUsing = OnRep_NumAvailableRecipes)
	int32 mNumAvailableRecipes = 0;
	/** All recipes that any schematic unlocks. */
	UPROPERTY(Transient)
	TArray<TSubclassOf<UQPRecipe>> mAllRecipes;
	UPROPERTY(ReplicatedUsing = OnRep_NumTotalRecipes)
	int32 mNumAllRecipes = 0;
	UPROPERTY(SaveGame, Replicated)
	TArray<TSubclassOf<UQPCustomizationRecipe>> mAvailableCustomizationRecipes;
	UPROPERTY(Transient)
	TArray<TSubclassOf<AQPBuildable>> mAvailableBuildings;
	UPROPERTY(Transient)
	TMap<TSubclassOf<AQPBuildable>, TSubclassOf<UQPBuildingDescriptor>> mBuildingToDescriptorLookup;

	bool mIsAwaitingAvailableRecipes = false;
	bool mIsAwaitingAllRecipes = false;
};
