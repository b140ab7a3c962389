#pragma once

#include "Framework/QPSubsystem.h"
#include "Inventory/QPInventoryTypes.h"
#include "Saving/QPSaveInterface.h"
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
 * Knows every recipe that players can unlock, and which they have.
 *
 * The lists are long and hardly change, so only their lengths replicate: a client that is behind fetches the rest in pieces, see
 * UQPRecipeRCO.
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

	// Server: what the players may use.

	/** Nothing happens for a recipe that nobody can make, or whose season it is not. */
	void AddAvailableRecipe(TSubclassOf<UQPRecipe> recipe);
	bool CanAddToAvailableRecipes(TSubclassOf<UQPRecipe> recipe) const;
	/** For cheats: forgets what was unlocked, and tells nobody. */
	void ResetAllRecipes();

	// Everybody. Out-arrays are added to.

	UFUNCTION(BlueprintPure)
	bool IsRecipeAvailable(TSubclassOf<UQPRecipe> recipe) const;
	UFUNCTION(BlueprintPure)
	bool IsCustomizationRecipeAvailable(TSubclassOf<UQPCustomizationRecipe> recipe) const;
	UFUNCTION(BlueprintPure)
	bool IsBuildingAvailable(TSubclassOf<AQPBuildable> buildable) const;
	/** The item that stands for an available building, or null. */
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
	/** A recipe counts once for each producer it names that the given one is or derives from. */
	UFUNCTION(BlueprintPure)
	void GetAvailableRecipesForProducer(TSubclassOf<UObject> producer, TArray<TSubclassOf<UQPRecipe>>& out_recipes) const;
	/** Those among them that the player can pay. What the list held before has to pass too. */
	UFUNCTION(BlueprintPure)
	void GetAffordableRecipesForProducer(
		AQPCharacterPlayer* player, TSubclassOf<UObject> producer, TArray<TSubclassOf<UQPRecipe>>& out_recipes) const;

	/** With `availableFirst`, the available recipes stand before the others. */
	UFUNCTION(BlueprintPure)
	TArray<TSubclassOf<UQPRecipe>> FindRecipesByIngredient(
		TSubclassOf<UQPItemDescriptor> ingredient, bool onlyAvailableRecipes, bool availableFirst) const;
	UFUNCTION(BlueprintPure)
	TArray<TSubclassOf<UQPRecipe>> FindRecipesByProduct(
		TSubclassOf<UQPItemDescriptor> product, bool onlyAvailableRecipes, bool availableFirst) const;

	/** Client: the game state now leads here, so that the lists can be fetched. */
	void NotifyGameStateReadyOnClient();
	void Debug_DumpStateToLog() const;

	/** When a recipe becomes available on the server, or is heard of on a client. */
	UPROPERTY(BlueprintAssignable)
	FQPOnRecipeAvailableDelegate mOnRecipeAvailable;

private:
	friend class UQPRecipeRCO;

	void OnSubsystemsValid();
	void PopulateAllRecipesList();
	/** False when it was there. */
	bool AddToAvailableRecipes(TSubclassOf<UQPRecipe> recipe);
	/** Both follow from the list of available recipes. */
	void PopulateAvailableLookups();
	void AddAvailableBuildings(TSubclassOf<UQPRecipe> recipe);
	bool ShouldAddRecipeByEvent(TSubclassOf<UQPRecipe> recipe) const;
	TArray<TSubclassOf<UQPRecipe>> FindRecipes(TArray<FItemAmount> (*getItems)(TSubclassOf<UQPRecipe>),
		TSubclassOf<UQPItemDescriptor> item, bool onlyAvailableRecipes, bool availableFirst) const;

	// Client: asks for what is missing, unless an answer is on its way.

	UFUNCTION()
	void OnRep_NumAvailableRecipes();
	UFUNCTION()
	void OnRep_NumTotalRecipes();
	void ReceiveAvailableRecipes(const TArray<TSubclassOf<UQPRecipe>>& recipes);
	void ReceiveAllRecipes(const TArray<TSubclassOf<UQPRecipe>>& recipes);
	/** The local player's, once both it and the game state are there. */
	UQPRecipeRCO* FindRemoteCallObject() const;

	/** In the order in which they were unlocked. */
	UPROPERTY(SaveGame)
	TArray<TSubclassOf<UQPRecipe>> mAvailableRecipes;
	/** The same, to look one up among many. */
	UPROPERTY(Transient)
	TSet<TSubclassOf<UQPRecipe>> mAvailableRecipesLookup;
	UPROPERTY(ReplicatedUsing = OnRep_NumAvailableRecipes)
	int32 mNumAvailableRecipes = 0;
	/** What any schematic unlocks. */
	UPROPERTY(Transient)
	TArray<TSubclassOf<UQPRecipe>> mAllRecipes;
	UPROPERTY(ReplicatedUsing = OnRep_NumTotalRecipes)
	int32 mNumAllRecipes = 0;
	UPROPERTY(SaveGame, Replicated)
	TArray<TSubclassOf<UQPCustomizationRecipe>> mAvailableCustomizationRecipes;
	/** What available recipes build. */
	UPROPERTY(Transient)
	TArray<TSubclassOf<AQPBuildable>> mAvailableBuildings;
	UPROPERTY(Transient)
	TMap<TSubclassOf<AQPBuildable>, TSubclassOf<UQPBuildingDescriptor>> mBuildingToDescriptorLookup;

	bool mIsAwaitingAvailableRecipes = false;
	bool mIsAwaitingAllRecipes = false;
};
