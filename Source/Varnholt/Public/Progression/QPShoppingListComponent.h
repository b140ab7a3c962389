#pragma once

#include "Common/QPSaveInterface.h"
#include "Components/ActorComponent.h"
#include "Engine/TimerHandle.h"
#include "Inventory/QPInventoryTypes.h"
#include "Templates/SubclassOf.h"
#include "QPShoppingListComponent.generated.h"

class APlayerController;
class UQPBlueprintDescriptor;
class UQPRecipe;
class UQPShoppingListObject;
class UQPShoppingListObject_Class;
class UQPShoppingListObject_Object;

DECLARE_DYNAMIC_MULTICAST_DELEGATE(FOnShoppingListUpdated);
DECLARE_DYNAMIC_MULTICAST_DELEGATE(FOnShoppingListCleared);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnShoppingListObjectAdded, UQPShoppingListObject*, listObject);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnShoppingListObjectUpdated, UQPShoppingListObject*, listObject);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnShoppingListObjectRemoved, UQPShoppingListObject*, listObject);

/** Saved entry for a blueprint that players have created. */
USTRUCT()
struct FShoppingListBlueprintEntry
{
	GENERATED_BODY()

	UPROPERTY(SaveGame)
	FString BlueprintName;
	UPROPERTY(SaveGame)
	int32 Amount = 0;
};

/** Saved entry for a recipe or a schematic. */
USTRUCT(BlueprintType)
struct FShoppingListClassEntry
{
	GENERATED_BODY()

	UPROPERTY(SaveGame, BlueprintReadOnly)
	TSubclassOf<UObject> ObjectClass;
	UPROPERTY(SaveGame, BlueprintReadOnly)
	int32 Amount = 0;
};

/** Recipe entry of a shopping list in the format of older saves. */
USTRUCT(BlueprintType)
struct FShoppingListRecipeEntry
{
	GENERATED_BODY()

	UPROPERTY(SaveGame, BlueprintReadOnly)
	TSubclassOf<UQPRecipe> RecipeClass;
	UPROPERTY(SaveGame, BlueprintReadOnly)
	int32 Amount = 0;
};

/**
 * List of what a player plans to build and buy. Component of the player state.
 *
 * Changes are made on the player's own computer. The server stores the entries for saves, and replicates them only once, when the player
 * joins.
 */
UCLASS()
class VARNHOLT_API UQPShoppingListComponent : public UActorComponent, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	UQPShoppingListComponent();
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	/** Returns null if the player has no player state yet. */
	UFUNCTION(BlueprintPure)
	static UQPShoppingListComponent* GetShoppingListComponent(const APlayerController* playerController);

	// Contents, available only for the local player

	UFUNCTION(BlueprintCallable)
	void GetShoppingListObjects(TArray<UQPShoppingListObject*>& out_objects) const;
	UFUNCTION(BlueprintCallable)
	UQPShoppingListObject* GetShoppingListObjectFromClass(TSubclassOf<UObject> inClass, bool& out_found) const;
	UFUNCTION(BlueprintCallable)
	UQPShoppingListObject* GetShoppingListObjectFromObject(UObject* inObject, bool& out_found) const;
	UFUNCTION(BlueprintPure)
	TArray<FItemAmount> GetShoppingListCost() const;

	// Changes by the local player, which are also sent to the server

	/** Reduces the amount in the list after the player has built something. */
	void RemoveAmountFromShoppingList(TSubclassOf<UObject> inClass, int32 amount);
	void RemoveBlueprintFromShoppingList(const FString& blueprintName, int32 amount);
	UFUNCTION(BlueprintCallable)
	void RemoveFromShoppingList(TSubclassOf<UObject> inClass);
	UFUNCTION(BlueprintCallable)
	void ClearShoppingList();
	void OnBlueprintRemoved(const FString& blueprintName);
	/** Updates the shopping list in the UI in the next frame. Also called when the player's items change. */
	UFUNCTION(BlueprintCallable)
	void UpdateShoppingList();
	/** Called by the list objects when their amount changes. */
	void UpdateShoppingListObjectClass(UQPShoppingListObject_Class* listObject);
	void UpdateShoppingListObjectBlueprint(UQPShoppingListObject_Object* listObject);

	// Called by the player state

	/** Creates a list object for each saved entry. Called only for the local player. */
	void SetupInitialShoppingListObjectForClassEntries();
	/** Creates the list objects of the available blueprints. OnBlueprintAvailable adds those that become available later. */
	void SetupInitialShoppingListObjectForBlueprints();
	/** Copies only the saved entries. Has to be called before the list objects are created. */
	void CopyShoppingListComponent(const UQPShoppingListComponent* other);
	/** Adds the recipes that older saves keep in the player state. */
	void MigrateShoppingList(const TArray<FShoppingListRecipeEntry>& recipes);

	bool ShouldSave_Implementation() const override { return true; }
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	UPROPERTY(BlueprintAssignable)
	FOnShoppingListUpdated mOnShoppingListUpdated;
	UPROPERTY(BlueprintAssignable)
	FOnShoppingListCleared mOnShoppingListCleared;
	UPROPERTY(BlueprintAssignable)
	FOnShoppingListObjectAdded mOnShoppingListObjectAdded;
	UPROPERTY(BlueprintAssignable)
	FOnShoppingListObjectUpdated mOnShoppingListObjectUpdated;
	UPROPERTY(BlueprintAssignable)
	FOnShoppingListObjectRemoved mOnShoppingListObjectRemoved;

protected:
	UFUNCTION(Server, Reliable)
	void Server_SetNumForClassInShoppingList(TSubclassOf<UObject> inClass, int32 amount);
	UFUNCTION(Server, Reliable)
	void Server_SetNumBlueprintsInShoppingList(const FString& blueprintName, int32 amount);
	UFUNCTION(Server, Reliable)
	void Server_ClearShoppingList();

private:
	/** Called when a blueprint was added or changed. */
	UFUNCTION()
	void OnBlueprintAvailable(UQPBlueprintDescriptor* blueprintDescriptor);
	/** Adds the object to the list or removes it, depending on its amount, and calls the delegates. */
	void UpdateObject(UQPShoppingListObject& listObject);
	void BroadcastShoppingListUpdated();

	/** Objects of the shopping list, by the recipe, schematic or blueprint that they stand for. */
	UPROPERTY(Transient)
	TMap<TObjectPtr<UObject>, TObjectPtr<UQPShoppingListObject>> mShoppingListObjects;
	UPROPERTY(SaveGame, Replicated)
	TArray<FShoppingListBlueprintEntry> mShoppingListBlueprints;
	UPROPERTY(SaveGame, Replicated)
	TArray<FShoppingListClassEntry> mShoppingListClassEntries;
	/** Used only to load older saves. */
	UPROPERTY(SaveGame)
	TArray<FShoppingListRecipeEntry> mShoppingListRecipes;
	FTimerHandle mUpdateTimerHandle;
};
