#pragma once

#include "Components/SceneComponent.h"
#include "Recipes/QPRecipeProducerInterface.h"
#include "Templates/SubclassOf.h"
#include "UObject/SoftObjectPtr.h"
#include "QPWorkBench.generated.h"

class AQPCharacterPlayer;
class AQPPlayerState;
class UQPInventoryComponent;
class UQPRecipe;

/**
 * Lets a player craft by hand.
 *
 * The player's machine calls Produce in each frame for which the craft button is held. When CraftComplete comes, content asks the
 * server to pay out.
 */
UCLASS(Blueprintable, meta = (BlueprintSpawnableComponent))
class VARNHOLT_API UQPWorkBench : public USceneComponent, public IQPRecipeProducerInterface
{
	GENERATED_BODY()
public:
	UQPWorkBench();
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	/** Refuses recipes with more than one product. Progress begins anew. */
	UFUNCTION(BlueprintCallable)
	void SetRecipe(TSubclassOf<UQPRecipe> recipe);
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPRecipe> GetCurrentRecipe() const { return mCurrentRecipe; }
	/** Whether inventory and central storage have the ingredients, and the inventory has room for the product. */
	UFUNCTION(BlueprintPure)
	bool CanProduce(TSubclassOf<UQPRecipe> recipe, UQPInventoryComponent* inventory) const;
	UFUNCTION(BlueprintCallable)
	void Produce(float deltaTime);
	UFUNCTION(BlueprintImplementableEvent)
	void CraftComplete();
	/** Server. Nothing happens if it cannot be made any more. */
	UFUNCTION(BlueprintCallable)
	void RemoveIngredientsAndAwardRewards(UQPInventoryComponent* inventory, TSubclassOf<UQPRecipe> recipe);

	/** Null when the player leaves. */
	UFUNCTION(BlueprintCallable)
	void SetWorkBenchUser(AQPCharacterPlayer* player);
	UFUNCTION(BlueprintPure)
	AQPCharacterPlayer* GetWorkBenchUser() const { return mPlayerWorkingAtBench; }
	/** Null for that of whoever works here. */
	UFUNCTION(BlueprintCallable)
	void SetInventory(UQPInventoryComponent* inventory) { mInventory = inventory; }
	UFUNCTION(BlueprintPure)
	UQPInventoryComponent* GetInventory() const { return mInventory ? mInventory.Get() : GetPlayerInventory(); }
	UQPInventoryComponent* GetPlayerInventory() const;

	/** From 0 to 1. */
	UFUNCTION(BlueprintPure)
	float GetManufacturingProgress() const { return mCurrentManufacturingProgress; }
	UFUNCTION(BlueprintPure)
	float GetManufacturingSpeed() const { return mManufacturingSpeed; }
	/** Seconds for one craft. */
	UFUNCTION(BlueprintPure)
	float GetCurrentDuration() const { return mRecipeDuration; }
	bool HasAuthority() const;

	TSubclassOf<UQPItemDescriptor> GetRecipeProducerItemDescriptor_Implementation(UObject* worldContext) const override;

private:
	AQPPlayerState* GetUserState() const;

	UPROPERTY()
	TSubclassOf<UQPRecipe> mCurrentRecipe;
	float mCurrentManufacturingProgress = 0.f;
	UPROPERTY(EditDefaultsOnly)
	float mManufacturingSpeed = 0.8f;
	UPROPERTY(Replicated)
	TObjectPtr<AQPCharacterPlayer> mPlayerWorkingAtBench;
	UPROPERTY()
	TObjectPtr<UQPInventoryComponent> mInventory;
	/** What stands for the bench in menus. */
	UPROPERTY(EditDefaultsOnly)
	TSoftClassPtr<UQPItemDescriptor> mRecipeProducerItemDescriptor;
	float mRecipeDuration = 0.f;
};
