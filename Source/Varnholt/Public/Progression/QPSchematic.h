#pragma once

#include "AssetRegistry/AssetBundleData.h"
#include "Common/QPEvents.h"
#include "GameplayTagContainer.h"
#include "Inventory/QPInventoryTypes.h"
#include "Styling/SlateBrush.h"
#include "QPSchematic.generated.h"

class UQPAvailabilityDependency;
class UQPSchematicCategory;
class UQPUnlock;
class UTexture2D;

/** The way in which players get a schematic. */
UENUM(BlueprintType)
enum class ESchematicType : uint8
{
	EST_Custom UMETA(DisplayName = "Custom"),
	EST_Cheat UMETA(DisplayName = "Cheat"),
	/** Upgrade of the trading post. Players buy these upgrades during the tutorial. */
	EST_Tutorial UMETA(DisplayName = "Tutorial"),
	EST_Milestone UMETA(DisplayName = "Milestone"),
	EST_Alternate UMETA(DisplayName = "Alternate"),
	EST_Story UMETA(DisplayName = "Story"),
	/** Schematic that players unlock by research. */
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
	ESS_Hidden,
};

/**
 * Something that players buy, find or receive, and the rewards that it unlocks. Each schematic is a class without objects.
 *
 * Callers pass the class to the static functions. If it is null, they log a warning and return an empty value. Only the schematic manager
 * unlocks schematics for players.
 */
UCLASS(Blueprintable)
class VARNHOLT_API UQPSchematic : public UObject
{
	GENERATED_BODY()
public:
	/** The asset manager can list all schematics without loading them, because they have the same asset type. */
	FPrimaryAssetId GetPrimaryAssetId() const override;
	void Serialize(FArchive& archive) override;

	UFUNCTION(BlueprintPure)
	static ESchematicType GetType(TSubclassOf<UQPSchematic> inClass);
	/** Returns -1, which is no valid tier, if the class is null. */
	UFUNCTION(BlueprintPure)
	static int32 GetTechTier(TSubclassOf<UQPSchematic> inClass);
	/** Empty if the game rules make unlocks free. */
	UFUNCTION(BlueprintPure)
	static TArray<FItemAmount> GetCost(TSubclassOf<UQPSchematic> inClass);
	/** Duration of the research, in seconds. For a milestone, the time until the ship that takes the delivery returns. */
	UFUNCTION(BlueprintPure)
	static float GetTimeToComplete(TSubclassOf<UQPSchematic> inClass);
	UFUNCTION(BlueprintPure)
	static TArray<UQPUnlock*> GetUnlocks(TSubclassOf<UQPSchematic> inClass);
	/** True if the schematic belongs only to the player who buys it. */
	UFUNCTION(BlueprintPure)
	static bool GetIsPlayerSpecific(TSubclassOf<UQPSchematic> inClass);
	/** True if players can buy the schematic more than once. Such purchases are not recorded. */
	UFUNCTION(BlueprintPure)
	static bool IsRepeatPurchasesAllowed(TSubclassOf<UQPSchematic> inClass);

	// Availability

	UFUNCTION(BlueprintPure, meta = (WorldContext = "worldContext"))
	static ESchematicState GetSchematicState(TSubclassOf<UQPSchematic> inClass, UObject* worldContext);
	/**
	 * Checks the season and the dependencies. Before taking payment, call AQPSchematicManager::CanGive(), which also checks tier and
	 * earlier purchases.
	 */
	UFUNCTION(BlueprintPure, meta = (WorldContext = "worldContext"))
	static bool CanGiveAccessToSchematic(TSubclassOf<UQPSchematic> inClass, UObject* worldContext);
	/** Appends the dependencies to the array. */
	UFUNCTION(BlueprintPure)
	static void GetSchematicDependencies(
		TSubclassOf<UQPSchematic> inClass, TArray<UQPAvailabilityDependency*>& out_schematicDependencies);
	UFUNCTION(BlueprintPure, meta = (WorldContext = "worldContext"))
	static bool AreSchematicDependenciesMet(TSubclassOf<UQPSchematic> inClass, UObject* worldContext);
	UFUNCTION(BlueprintPure)
	static bool GetHiddenUntilDependenciesMet(TSubclassOf<UQPSchematic> inClass);
	UFUNCTION(BlueprintPure)
	static TArray<EEvents> GetRelevantEvents(TSubclassOf<UQPSchematic> inClass);

	// Texts, icons and order in menus

	UFUNCTION(BlueprintPure)
	static FText GetSchematicDisplayName(TSubclassOf<UQPSchematic> inClass);
	UFUNCTION(BlueprintPure)
	static FText GetSchematicDescription(TSubclassOf<UQPSchematic> inClass);
	UFUNCTION(BlueprintPure)
	static TSubclassOf<UQPSchematicCategory> GetSchematicCategory(TSubclassOf<UQPSchematic> inClass);
	/** Appends to the array. */
	UFUNCTION(BlueprintPure)
	static void GetSubCategories(TSubclassOf<UQPSchematic> inClass, TArray<TSubclassOf<UQPSchematicCategory>>& out_subCategories);
	UFUNCTION(BlueprintPure)
	static float GetMenuPriority(TSubclassOf<UQPSchematic> inClass);
	/** Lowest priority value first. The array must not contain null. */
	UFUNCTION(BlueprintCallable)
	static void SortByMenuPriority(UPARAM(ref) TArray<TSubclassOf<UQPSchematic>>& schematics);
	UFUNCTION(BlueprintPure)
	static FSlateBrush GetItemIcon(TSubclassOf<UQPSchematic> inClass);
	UFUNCTION(BlueprintPure)
	static UTexture2D* GetSmallIcon(TSubclassOf<UQPSchematic> inClass);
	/** Returns the schematics in the shop of the resource sink that are related to this schematic. Designers choose them. */
	UFUNCTION(BlueprintPure)
	static void GetRelevantShopSchematics(TSubclassOf<UQPSchematic> inClass, TArray<TSubclassOf<UQPSchematic>>& out_schematics);
	UFUNCTION(BlueprintPure, meta = (WorldContext = "worldContext"))
	static void GetRelevantUnlockedShopSchematics(
		UObject* worldContext, TSubclassOf<UQPSchematic> inClass, TArray<TSubclassOf<UQPSchematic>>& out_schematics);

	/** Tag of the gameplay event for statistics. All players receive it when this schematic is unlocked. */
	UFUNCTION(BlueprintPure)
	static FGameplayTag GetStatisticGameplayTag(TSubclassOf<UQPSchematic> inClass);
	/** Tag of the gameplay event for buying this schematic in the resource sink's shop. Not used for other unlocks. */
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
	UPROPERTY(EditDefaultsOnly)
	bool mDependenciesBlocksSchematicAccess = false;
	UPROPERTY(EditDefaultsOnly)
	bool mHiddenUntilDependenciesMet = false;
	/** Events during which the schematic is available. Always available if empty. */
	UPROPERTY(EditDefaultsOnly)
	TArray<EEvents> mRelevantEvents;

	// Unused. Kept so that older assets can be loaded
	UPROPERTY(VisibleDefaultsOnly)
	TSubclassOf<UQPSchematic> mDependsOnSchematic;
	UPROPERTY(VisibleDefaultsOnly)
	TArray<TSubclassOf<UQPSchematic>> mAdditionalSchematicDependencies;

	UPROPERTY(EditDefaultsOnly)
	FGameplayTag mSchematicUnlockTag;
	UPROPERTY()
	FAssetBundleData mAssetBundleData;
};
