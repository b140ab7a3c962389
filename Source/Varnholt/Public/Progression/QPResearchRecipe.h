#pragma once

#include "Recipes/QPRecipe.h"
#include "QPResearchRecipe.generated.h"

class UQPResearchRecipe;
class UQPSchematic;

/** Results of a research recipe. */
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

/** Research that consumes an item, and leads to further research, schematics or items. */
UCLASS(Blueprintable)
class VARNHOLT_API UQPResearchRecipe : public UQPRecipe
{
	GENERATED_BODY()
public:
	FPrimaryAssetId GetPrimaryAssetId() const override;
	void Serialize(FArchive& archive) override;
	/** Name of the first ingredient. */
	FText GetDisplayName() const override;

	/** Duration of the research in seconds. */
	UFUNCTION(BlueprintPure)
	static float GetResearchTime(TSubclassOf<UQPResearchRecipe> inClass);
	UFUNCTION(BlueprintPure)
	static TArray<TSubclassOf<UQPItemDescriptor>> GetResearchTriggerItems(TSubclassOf<UQPResearchRecipe> inClass);
	UFUNCTION(BlueprintPure)
	static bool IsResearchRepeatable(TSubclassOf<UQPResearchRecipe> inClass);
	/** Always returns false, because all research recipes are included in builds. */
	UFUNCTION(BlueprintPure)
	static bool IsExcludedFromBuild(TSubclassOf<UQPResearchRecipe> inClass);
	/** Returns the results, except classes that are not loaded. Includes the recipe itself if it is repeatable. */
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
	/** True if the reward comes in a drop package. GetResearcResults() then returns an empty reward. */
	UPROPERTY(EditDefaultsOnly)
	bool mRewardUsesDropPackage = false;
	UPROPERTY(EditDefaultsOnly)
	TArray<TSoftClassPtr<UQPResearchRecipe>> mUnlockedResearch;
	UPROPERTY(EditDefaultsOnly)
	TArray<TSoftClassPtr<UQPSchematic>> mUnlockedSchematics;
	// Have no effect. They exist for recipes that set them
	UPROPERTY(EditDefaultsOnly)
	int32 mDecorPoints = 0;
	UPROPERTY(EditDefaultsOnly)
	int32 mStructurePoints = 0;
};
