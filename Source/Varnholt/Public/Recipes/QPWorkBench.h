#pragma once

#include "Components/SceneComponent.h"
#include "Recipes/QPRecipeProducerInterface.h"
#include "Templates/SubclassOf.h"
#include "UObject/SoftObjectPtr.h"
#include "QPWorkBench.generated.h"

class AQPCharacterPlayer;
class AQPPlayerState;
class UQPInventoryComponent;
class UQPManufacturingButton;
class UQPRecipe;

/** Crafting by hand goes as much faster as the game state says. For cheats. */
VARNHOLT_API extern bool GCheatTurboProductionMode;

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
	/** The same for callers who know that the recipe can be made. */
	void TickProducing(float deltaTime);
	/** The one that the player holds to craft; content hears from it how long, and calls Produce. */
	UFUNCTION(BlueprintCallable)
	void SetupManufacturingButton(UQPManufacturingButton* button);
	UFUNCTION(BlueprintPure)
	bool IsProducing() const { return mIsProducing; }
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
	UFUNCTION(BlueprintPure)
	AQPCharacterPlayer* GetPlayerWorkingAtBench() const { return mPlayerWorkingAtBench; }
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
	float GetCurrentDuration() const { return mRecipeDuration * mCurrentFatigue; }
	/** What tiredness leaves of the speed: 1 for somebody who is fresh. */
	UFUNCTION(BlueprintPure)
	float GetCurrentFatigue() const { return mCurrentFatigue; }
	void UpdateFatigueMultiplier(bool countExtraFatigue);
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
	/** Crafts in a second at speed 1. */
	UPROPERTY()
	float mRecipeRate = 0.f;
	/** For content to say. */
	UPROPERTY(BlueprintReadWrite)
	bool mIsProducing = false;

	// Tiredness. Nothing raises its level so far, and of the settings only the first counts.

	float mCurrentFatigue = 1.f;
	int32 mFatigueLevel = 0;
	float mExtraFatigue = 0.f;
	/** What each level leaves. */
	UPROPERTY(EditDefaultsOnly)
	float mFatigueMultiplier = 0.2f;
	UPROPERTY(EditDefaultsOnly)
	float mFatigueDecreaseSpeedMultiplier = 3.f;
	UPROPERTY(EditDefaultsOnly)
	int32 mFatigueUpdaterInterval = 10;
	UPROPERTY(EditDefaultsOnly)
	float mCooldownDelay = 1.5f;
	UPROPERTY(EditDefaultsOnly)
	bool mIsFatigueEnabled = true;
	/** Seconds for which the button has to be held first. */
	UPROPERTY(EditDefaultsOnly)
	float mHoldProduceTime = 0.2f;
	UPROPERTY()
	TObjectPtr<UQPManufacturingButton> mManufacturingButton;
};
