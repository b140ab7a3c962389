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

/** Cheat that multiplies the speed of crafting by hand by AQPGameState::GetTurboModeMultiplier. */
VARNHOLT_API extern bool GCheatTurboProductionMode;

/**
 * Lets a player craft by hand. The player's computer calls Produce in each frame while the craft button is held. After CraftComplete, the
 * Blueprint subclass asks the server for the product.
 */
UCLASS(Blueprintable, meta = (BlueprintSpawnableComponent))
class VARNHOLT_API UQPWorkBench : public USceneComponent, public IQPRecipeProducerInterface
{
	GENERATED_BODY()
public:
	UQPWorkBench();
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	/** Resets the progress. Recipes with more than one product are refused. */
	UFUNCTION(BlueprintCallable)
	void SetRecipe(TSubclassOf<UQPRecipe> recipe);
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPRecipe> GetCurrentRecipe() const { return mCurrentRecipe; }
	/**
	 * Returns true if the inventory and the central storage together contain the ingredients, and the inventory has room for the product.
	 */
	UFUNCTION(BlueprintPure)
	bool CanProduce(TSubclassOf<UQPRecipe> recipe, UQPInventoryComponent* inventory) const;
	UFUNCTION(BlueprintCallable)
	void Produce(float deltaTime);
	/** Continues the craft without checking whether the recipe can be produced. */
	void TickProducing(float deltaTime);
	/** Sets the button that the player holds to craft. The Blueprint class calls Produce while the button is held. */
	UFUNCTION(BlueprintCallable)
	void SetupManufacturingButton(UQPManufacturingButton* button);
	UFUNCTION(BlueprintPure)
	bool IsProducing() const { return mIsProducing; }
	UFUNCTION(BlueprintImplementableEvent)
	void CraftComplete();
	/**
	 * Server only. Exchanges the ingredients from inventory and central storage for the product. Does nothing if the recipe cannot be
	 * produced.
	 */
	UFUNCTION(BlueprintCallable)
	void RemoveIngredientsAndAwardRewards(UQPInventoryComponent* inventory, TSubclassOf<UQPRecipe> recipe);

	/** Null when the player leaves. */
	UFUNCTION(BlueprintCallable)
	void SetWorkBenchUser(AQPCharacterPlayer* player);
	UFUNCTION(BlueprintPure)
	AQPCharacterPlayer* GetWorkBenchUser() const { return mPlayerWorkingAtBench; }
	UFUNCTION(BlueprintPure)
	AQPCharacterPlayer* GetPlayerWorkingAtBench() const { return mPlayerWorkingAtBench; }
	/** If null, the bench uses the inventory of its player. */
	UFUNCTION(BlueprintCallable)
	void SetInventory(UQPInventoryComponent* inventory) { mInventory = inventory; }
	UFUNCTION(BlueprintPure)
	UQPInventoryComponent* GetInventory() const { return mInventory ? mInventory.Get() : GetPlayerInventory(); }
	UQPInventoryComponent* GetPlayerInventory() const;

	/** Progress of the current craft, from 0 to 1. */
	UFUNCTION(BlueprintPure)
	float GetManufacturingProgress() const { return mCurrentManufacturingProgress; }
	UFUNCTION(BlueprintPure)
	float GetManufacturingSpeed() const { return mManufacturingSpeed; }
	/** Duration of one craft, in seconds. */
	UFUNCTION(BlueprintPure)
	float GetCurrentDuration() const { return mRecipeDuration * mCurrentFatigue; }
	/** Always 1 at present, because fatigue has no effect yet. */
	UFUNCTION(BlueprintPure)
	float GetCurrentFatigue() const { return mCurrentFatigue; }
	/** Always 0, because the time is not measured. Exists for scripts that call it. */
	UFUNCTION(BlueprintPure)
	float GetActiveManufacturingTime() const { return 0.f; }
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
	/** Item that represents the bench in menus. */
	UPROPERTY(EditDefaultsOnly)
	TSoftClassPtr<UQPItemDescriptor> mRecipeProducerItemDescriptor;
	float mRecipeDuration = 0.f;
	/** Number of times per second that the recipe is finished if the manufacturing speed is 1. */
	UPROPERTY()
	float mRecipeRate = 0.f;
	/** Set by the Blueprint class */
	UPROPERTY(BlueprintReadWrite)
	bool mIsProducing = false;

	// Fatigue, which would slow down long crafting. Has no effect at present, because nothing increases mFatigueLevel

	float mCurrentFatigue = 1.f;
	int32 mFatigueLevel = 0;
	float mExtraFatigue = 0.f;
	/** Factor for the speed, applied once for each fatigue level. */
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
	/** Seconds for which the button has to be held before crafting starts. */
	UPROPERTY(EditDefaultsOnly)
	float mHoldProduceTime = 0.2f;
	UPROPERTY()
	TObjectPtr<UQPManufacturingButton> mManufacturingButton;
};
