#pragma once

#include "Environment/QPEvents.h"
#include "GameplayTagContainer.h"
#include "Inventory/QPInventoryTypes.h"
#include "Styling/SlateBrush.h"
#include "AssetRegistry/AssetBundleData.h"
#include "QPSchematic.generated.h"

class UQPAvailabilityDependency;
class UQPSchematicCategory;
class UQPUnlock;
class UTexture2D;

/** What offers a schematic to players. */
UENUM(BlueprintType)
enum class ESchematicType : uint8
{
	EST_Custom UMETA(DisplayName = "Custom"),
	EST_Cheat UMETA(DisplayName = "Cheat"),
	/** An upgrade of the trading post. */
	EST_Tutorial UMETA(DisplayName = "Tutorial"),
	EST_Milestone UMETA(DisplayName = "Milestone"),
	EST_Alternate UMETA(DisplayName = "Alternate"),
	EST_Story UMETA(DisplayName = "Story"),
	/** A result of research. */
	EST_MAM UMETA(DisplayName = "MAM"),
	EST_ResourceSink UMETA(DisplayName = "Resource Sink"),
	EST_HardDrive UMETA(DisplayName = "Hard Drive"),
	EST_Prototype UMETA(DisplayName = "Prototype"),
	EST_Customization UMETA(DisplayName = "Customization"),
};

UENUM(BlueprintType)
enum class ESchematicState : uint8
{
	ESS_Locked,
	ESS_Purchased,
	ESS_Available,
	/** Not even its name is shown. */
	ESS_Hidden,
};

/**
 * Something that players buy, find or are given, and what it unlocks. Content declares a class for each; nobody makes objects of it.
 *
 * Code passes the class and asks the static functions. Null is told in the log and answered with nothing. The schematic manager
 * knows which ones the players have, and it alone gives them.
 */
UCLASS(Blueprintable)
class VARNHOLT_API UQPSchematic : public UObject
{
	GENERATED_BODY()
public:
	/** Schematics are found by their type, without being loaded. */
	FPrimaryAssetId GetPrimaryAssetId() const override;
	void Serialize(FArchive& archive) override;

	UFUNCTION(BlueprintPure)
	static ESchematicType GetType(TSubclassOf<UQPSchematic> inClass);
	/** -1 without a class: below every tier. */
	UFUNCTION(BlueprintPure)
	static int32 GetTechTier(TSubclassOf<UQPSchematic> inClass);
	/** Nothing, where the rules of the world say so. */
	UFUNCTION(BlueprintPure)
	static TArray<FItemAmount> GetCost(TSubclassOf<UQPSchematic> inClass);
	/** Seconds: how long the ship is away with a milestone, or how long research takes. */
	UFUNCTION(BlueprintPure)
	static float GetTimeToComplete(TSubclassOf<UQPSchematic> inClass);
	UFUNCTION(BlueprintPure)
	static TArray<UQPUnlock*> GetUnlocks(TSubclassOf<UQPSchematic> inClass);
	/** Belongs to the player who bought it, not to all. */
	UFUNCTION(BlueprintPure)
	static bool GetIsPlayerSpecific(TSubclassOf<UQPSchematic> inClass);
	/** Only where each of its unlocks can be had again. Nobody notes that it was bought. */
	UFUNCTION(BlueprintPure)
	static bool IsRepeatPurchasesAllowed(TSubclassOf<UQPSchematic> inClass);

	// Whether it can be had.

	UFUNCTION(BlueprintPure, meta = (WorldContext = "worldContext"))
	static ESchematicState GetSchematicState(TSubclassOf<UQPSchematic> inClass, UObject* worldContext);
	/** Its season, and what it depends on where that counts. Who takes payment asks this before, see AQPSchematicManager::CanGive. */
	UFUNCTION(BlueprintPure, meta = (WorldContext = "worldContext"))
	static bool CanGiveAccessToSchematic(TSubclassOf<UQPSchematic> inClass, UObject* worldContext);
	/** Appends. */
	UFUNCTION(BlueprintPure)
	static void GetSchematicDependencies(
		TSubclassOf<UQPSchematic> inClass, TArray<UQPAvailabilityDependency*>& out_schematicDependencies);
	UFUNCTION(BlueprintPure, meta = (WorldContext = "worldContext"))
	static bool AreSchematicDependenciesMet(TSubclassOf<UQPSchematic> inClass, UObject* worldContext);
	UFUNCTION(BlueprintPure)
	static bool GetHiddenUntilDependenciesMet(TSubclassOf<UQPSchematic> inClass);
	UFUNCTION(BlueprintPure)
	static TArray<EEvents> GetRelevantEvents(TSubclassOf<UQPSchematic> inClass);

	// What menus show.

	UFUNCTION(BlueprintPure)
	static FText GetSchematicDisplayName(TSubclassOf<UQPSchematic> inClass);
	UFUNCTION(BlueprintPure)
	static FText GetSchematicDescription(TSubclassOf<UQPSchematic> inClass);
	UFUNCTION(BlueprintPure)
	static TSubclassOf<UQPSchematicCategory> GetSchematicCategory(TSubclassOf<UQPSchematic> inClass);
	/** Appends. */
	UFUNCTION(BlueprintPure)
	static void GetSubCategories(TSubclassOf<UQPSchematic> inClass, TArray<TSubclassOf<UQPSchematicCategory>>& out_subCategories);
	UFUNCTION(BlueprintPure)
	static float GetMenuPriority(TSubclassOf<UQPSchematic> inClass);
	/** Smaller comes first. Null is a mistake. */
	UFUNCTION(BlueprintCallable)
	static void SortByMenuPriority(UPARAM(ref) TArray<TSubclassOf<UQPSchematic>>& schematics);
	UFUNCTION(BlueprintPure)
	static FSlateBrush GetItemIcon(TSubclassOf<UQPSchematic> inClass);
	UFUNCTION(BlueprintPure)
	static UTexture2D* GetSmallIcon(TSubclassOf<UQPSchematic> inClass);
	/** What the shop of the resource sink sells along with it. */
	UFUNCTION(BlueprintPure)
	static void GetRelevantShopSchematics(TSubclassOf<UQPSchematic> inClass, TArray<TSubclassOf<UQPSchematic>>& out_schematics);
	UFUNCTION(BlueprintPure, meta = (WorldContext = "worldContext"))
	static void GetRelevantUnlockedShopSchematics(
		UObject* worldContext, TSubclassOf<UQPSchematic> inClass, TArray<TSubclassOf<UQPSchematic>>& out_schematics);

	/** Told to whoever counts what happens in the game, when it is bought. */
	UFUNCTION(BlueprintPure)
	static FGameplayTag GetStatisticGameplayTag(TSubclassOf<UQPSchematic> inClass);
	/** By which others recognise what it unlocks. */
	UFUNCTION(BlueprintPure)
	static FGameplayTag GetSchematicUnlockTag(TSubclassOf<UQPSchematic> inClass);
	static bool IsIncludedInBuild(TSubclassOf<UQPSchematic> inClass);

protected:
	UPROPERTY(EditDefaultsOnly)
	ESchematicType mType = ESchematicType::EST_Custom;
	UPROPERTY(EditDefaultsOnly)
	FText mDisplayName;
	UPROPERTY(EditDefaultsOnly)
	FText mDescription;
	UPROPERTY(EditDefaultsOnly)
	FGameplayTag mStatisticGameplayTag;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPSchematicCategory> mSchematicCategory;
	UPROPERTY(EditDefaultsOnly)
	TArray<TSubclassOf<UQPSchematicCategory>> mSubCategories;
	UPROPERTY(EditDefaultsOnly)
	float mMenuPriority = 0.f;
	UPROPERTY(EditDefaultsOnly, AssetRegistrySearchable)
	int32 mTechTier = 0;
	UPROPERTY(EditDefaultsOnly)
	TArray<FItemAmount> mCost;
	UPROPERTY(EditDefaultsOnly)
	float mTimeToComplete = 600.f;
	UPROPERTY(EditDefaultsOnly)
	TArray<TSubclassOf<UQPSchematic>> mRelevantShopSchematics;
	UPROPERTY(EditDefaultsOnly)
	bool mIsPlayerSpecific = false;
	UPROPERTY(EditDefaultsOnly, Instanced)
	TArray<TObjectPtr<UQPUnlock>> mUnlocks;
	UPROPERTY(EditDefaultsOnly)
	FSlateBrush mSchematicIcon;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UTexture2D> mSmallSchematicIcon;

	UPROPERTY(EditDefaultsOnly, Instanced)
	TArray<TObjectPtr<UQPAvailabilityDependency>> mSchematicDependencies;
	/** Without what it depends on it cannot be given either. */
	UPROPERTY(EditDefaultsOnly)
	bool mDependenciesBlocksSchematicAccess = false;
	UPROPERTY(EditDefaultsOnly)
	bool mHiddenUntilDependenciesMet = false;
	/** Only during one of them; always where there are none. */
	UPROPERTY(EditDefaultsOnly)
	TArray<EEvents> mRelevantEvents;

	// Of older content; nobody reads them.
	UPROPERTY(VisibleDefaultsOnly)
	TSubclassOf<UQPSchematic> mDependsOnSchematic;
	UPROPERTY(VisibleDefaultsOnly)
	TArray<TSubclassOf<UQPSchematic>> mAdditionalSchematicDependencies;

	UPROPERTY(EditDefaultsOnly)
	FGameplayTag mSchematicUnlockTag;
	UPROPERTY()
	FAssetBundleData mAssetBundleData;
};
