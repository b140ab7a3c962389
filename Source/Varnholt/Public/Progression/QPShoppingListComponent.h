#pragma once

#include "Components/ActorComponent.h"
#include "Engine/TimerHandle.h"
#include "Inventory/QPInventoryTypes.h"
#include "Saving/QPSaveInterface.h"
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

/** How the list keeps a blueprint. */
USTRUCT()
struct FShoppingListBlueprintEntry
{
	GENERATED_BODY()

	UPROPERTY(SaveGame)
	FString BlueprintName;
	UPROPERTY(SaveGame)
	int32 Amount = 0;
};

/** How the list keeps a recipe or a schematic. */
USTRUCT(BlueprintType)
struct FShoppingListClassEntry
{
	GENERATED_BODY()

	UPROPERTY(SaveGame, BlueprintReadOnly)
	TSubclassOf<UObject> ObjectClass;
	UPROPERTY(SaveGame, BlueprintReadOnly)
	int32 Amount = 0;
};

/** How saves of old hold a recipe. */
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
 * What a player means to build and buy. Belongs to a player state.
 *
 * The player's own machine holds an object for each thing on the list and changes it there; the server keeps the entries that are saved,
 * and hands them out once, when the player joins.
 */
UCLASS()
class VARNHOLT_API UQPShoppingListComponent : public UActorComponent, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	UQPShoppingListComponent();
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	/** Null before the player has a state. */
	UFUNCTION(BlueprintPure)
	static UQPShoppingListComponent* GetShoppingListComponent(const APlayerController* playerController);

	// What is on it. On the player's own machine.

	UFUNCTION(BlueprintCallable)
	void GetShoppingListObjects(TArray<UQPShoppingListObject*>& out_objects) const;
	UFUNCTION(BlueprintCallable)
	UQPShoppingListObject* GetShoppingListObjectFromClass(TSubclassOf<UObject> inClass, bool& out_found) const;
	UFUNCTION(BlueprintCallable)
	UQPShoppingListObject* GetShoppingListObjectFromObject(UObject* inObject, bool& out_found) const;
	/** Of everything together. */
	UFUNCTION(BlueprintPure)
	TArray<FItemAmount> GetShoppingListCost() const;

	// Changes. On the player's own machine; the server hears of them.

	/** The player has built some. */
	void RemoveAmountFromShoppingList(TSubclassOf<UObject> inClass, int32 amount);
	void RemoveBlueprintFromShoppingList(const FString& blueprintName, int32 amount);
	UFUNCTION(BlueprintCallable)
	void RemoveFromShoppingList(TSubclassOf<UObject> inClass);
	UFUNCTION(BlueprintCallable)
	void ClearShoppingList();
	/** Nobody can build it any more. */
	void OnBlueprintRemoved(const FString& blueprintName);
	/** Something that the display depends on has changed. It hears of it once, in the next frame. */
	UFUNCTION(BlueprintCallable)
	void UpdateShoppingList();
	/** For the objects of the list. */
	void UpdateShoppingListObjectClass(UQPShoppingListObject_Class* listObject);
	void UpdateShoppingListObjectBlueprint(UQPShoppingListObject_Object* listObject);

	// The player state's part.

	/** The list belongs to the player at this machine, who wants to see it. */
	void SetupInitialShoppingListObjectForClassEntries();
	/** Those of blueprints that come later follow by themselves. */
	void SetupInitialShoppingListObjectForBlueprints();
	/** Before there are objects. */
	void CopyShoppingListComponent(const UQPShoppingListComponent* other);
	/** Takes over what player states of old saves hold. */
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
	/** A blueprint came or changed. */
	UFUNCTION()
	void OnBlueprintAvailable(UQPBlueprintDescriptor* blueprintDescriptor);
	/** Puts it on the list or takes it off, and tells whoever shows the list. */
	void UpdateObject(UQPShoppingListObject& listObject);
	void BroadcastShoppingListUpdated();

	/** By what they stand for. */
	UPROPERTY(Transient)
	TMap<TObjectPtr<UObject>, TObjectPtr<UQPShoppingListObject>> mShoppingListObjects;
	UPROPERTY(SaveGame, Replicated)
	TArray<FShoppingListBlueprintEntry> mShoppingListBlueprints;
	UPROPERTY(SaveGame, Replicated)
	TArray<FShoppingListClassEntry> mShoppingListClassEntries;
	/** Of older saves. */
	UPROPERTY(SaveGame)
	TArray<FShoppingListRecipeEntry> mShoppingListRecipes;
	FTimerHandle mUpdateTimerHandle;
};
