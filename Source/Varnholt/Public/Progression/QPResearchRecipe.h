#pragma once

#include "Recipes/QPRecipe.h"
#include "QPResearchRecipe.generated.h"

class UQPResearchRecipe;
class UQPSchematic;

/** What a research brings. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FResearchRecipeReward
{
	GENERATED_BODY()

	bool IsValid() const { return !Products.IsEmpty() || !ResearchRecipes.IsEmpty() || !Schematics.IsEmpty(); }

	UPROPERTY(BlueprintReadOnly)
	TArray<FItemAmount> Products;
	UPROPERTY(BlueprintReadOnly)
	TArray<TSubclassOf<UQPResearchRecipe>> ResearchRecipes;
	UPROPERTY(BlueprintReadOnly)
	TArray<TSubclassOf<UQPSchematic>> Schematics;
};

/** Research of the older kind: an item goes in, and leads to other research, schematics or items. */
UCLASS(Blueprintable)
class VARNHOLT_API UQPResearchRecipe : public UQPRecipe
{
	GENERATED_BODY()
public:
	FPrimaryAssetId GetPrimaryAssetId() const override;
	void Serialize(FArchive& archive) override;
	/** The name of what goes in. */
	FText GetDisplayName() const override;

	/** Seconds. */
	UFUNCTION(BlueprintPure)
	static float GetResearchTime(TSubclassOf<UQPResearchRecipe> inClass);
	UFUNCTION(BlueprintPure)
	static TArray<TSubclassOf<UQPItemDescriptor>> GetResearchTriggerItems(TSubclassOf<UQPResearchRecipe> inClass);
	UFUNCTION(BlueprintPure)
	static bool IsResearchRepeatable(TSubclassOf<UQPResearchRecipe> inClass);
	/** Never, for one that is there. */
	UFUNCTION(BlueprintPure)
	static bool IsExcludedFromBuild(TSubclassOf<UQPResearchRecipe> inClass);
	/** Without what is not loaded. Research that can be repeated leads to itself. */
	UFUNCTION(BlueprintPure)
	static FResearchRecipeReward GetResearcResults(TSubclassOf<UQPResearchRecipe> inClass);
	UFUNCTION(BlueprintPure)
	static bool IsValidResearchRecipeReward(const FResearchRecipeReward& reward) { return reward.IsValid(); }

	TArray<TSubclassOf<UQPItemDescriptor>> GetTriggerItems() const { return mTriggerItems; }
	bool GetRewardIsDropPackage() const { return mRewardUsesDropPackage; }
	bool GetIsRepeatable() const { return mIsRepeatable; }
	TArray<TSubclassOf<UQPResearchRecipe>> GetRewardedResearchRecipes() const;
	TArray<TSubclassOf<UQPSchematic>> GetRewardedSchematics() const;

protected:
	UPROPERTY(EditDefaultsOnly)
	TArray<TSubclassOf<UQPItemDescriptor>> mTriggerItems;
	UPROPERTY(EditDefaultsOnly)
	bool mIsRepeatable = false;
	/** Then it brings nothing itself. */
	UPROPERTY(EditDefaultsOnly)
	bool mRewardUsesDropPackage = false;
	UPROPERTY(EditDefaultsOnly)
	TArray<TSoftClassPtr<UQPResearchRecipe>> mUnlockedResearch;
	UPROPERTY(EditDefaultsOnly)
	TArray<TSoftClassPtr<UQPSchematic>> mUnlockedSchematics;
};
