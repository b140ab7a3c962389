#pragma once

#include "Inventory/QPInventoryTypes.h"
#include "Progression/QPAvailabilityDependency.h"
#include "Progression/QPGamePhase.h"
#include "Progression/QPResearchTree.h"
#include "Progression/QPSchematic.h"
#include "QPAvailabilityDependencies.generated.h"

class AQPCreature;
class UQPConsumableDescriptor;
class UQPMessage;
class UQPOnboardingStep;
class UQPRecipe;

// The conditions that content can set. Content derives a class from each kind that it uses.

// Counted by the statistics of the server. Each class has to reach its number; where nothing is counted, all is met.

UENUM(BlueprintType)
enum class EActorBuiltDependencyType : uint8
{
	/** The most that stood at one time. */
	ABT_Built,
	ABT_BuiltTotal,
	ABT_DismantledTotal,
};

UCLASS(Abstract)
class VARNHOLT_API UQPActorsBuiltDependency : public UQPAvailabilityDependency
{
	GENERATED_BODY()
public:
	bool AreDependenciesMet(UObject* worldContext) const override;
	UFUNCTION(BlueprintPure)
	TMap<TSubclassOf<AActor>, int32> GetActorsBuiltCount() const { return mActorsBuiltCount; }
	EActorBuiltDependencyType GetType() const { return mType; }

protected:
	UPROPERTY(EditDefaultsOnly)
	TMap<TSubclassOf<AActor>, int32> mActorsBuiltCount;
	UPROPERTY(EditDefaultsOnly)
	EActorBuiltDependencyType mType = EActorBuiltDependencyType::ABT_Built;
};

UCLASS(Abstract)
class VARNHOLT_API UQPConsumablesConsumedDependency : public UQPAvailabilityDependency
{
	GENERATED_BODY()
public:
	bool AreDependenciesMet(UObject* worldContext) const override;
	UFUNCTION(BlueprintPure)
	TMap<TSubclassOf<UQPConsumableDescriptor>, int32> GetItemAmount() const { return mConsumablesConsumedCount; }

protected:
	UPROPERTY(EditDefaultsOnly)
	TMap<TSubclassOf<UQPConsumableDescriptor>, int32> mConsumablesConsumedCount;
};

UCLASS(Abstract)
class VARNHOLT_API UQPCreaturesKilledDependency : public UQPAvailabilityDependency
{
	GENERATED_BODY()
public:
	bool AreDependenciesMet(UObject* worldContext) const override;
	UFUNCTION(BlueprintPure)
	TMap<TSubclassOf<AQPCreature>, int32> GetCreaturesKilledCount() const { return mCreaturesKilledCount; }

protected:
	UPROPERTY(EditDefaultsOnly)
	TMap<TSubclassOf<AQPCreature>, int32> mCreaturesKilledCount;
};

UCLASS(Abstract)
class VARNHOLT_API UQPItemsManuallyCraftedDependency : public UQPAvailabilityDependency
{
	GENERATED_BODY()
public:
	bool AreDependenciesMet(UObject* worldContext) const override;
	UFUNCTION(BlueprintPure)
	TMap<TSubclassOf<UQPItemDescriptor>, int32> GetItemsManuallyCraftedCount() const { return mItemsManuallyCraftedCount; }

protected:
	UPROPERTY(EditDefaultsOnly)
	TMap<TSubclassOf<UQPItemDescriptor>, int32> mItemsManuallyCraftedCount;
};

// Any of a list, or all of it.

/** Also names the moment when a player picks up so many of an item. */
UCLASS(Abstract)
class VARNHOLT_API UQPItemPickedUpDependency : public UQPAvailabilityDependency
{
	GENERATED_BODY()
public:
	/** Whether players ever picked them up, however many. */
	bool AreDependenciesMet(UObject* worldContext) const override;
	bool DoesItemAmountMatchDependency(const FItemAmount& itemAmount) const;
	/** Replaces what the map held. */
	UFUNCTION(BlueprintPure)
	void GetItemAmounts(TMap<TSubclassOf<UQPItemDescriptor>, int32>& out_items) const { out_items = mItems; }
	/** Replaces what the array held. */
	UFUNCTION(BlueprintPure)
	void GetItems(TArray<TSubclassOf<UQPItemDescriptor>>& out_items) const { mItems.GenerateKeyArray(out_items); }

protected:
	UPROPERTY(EditDefaultsOnly)
	TMap<TSubclassOf<UQPItemDescriptor>, int32> mItems;
	UPROPERTY(EditDefaultsOnly)
	bool mRequireAllItemsToBePickedUp = false;
};

UCLASS(Abstract)
class VARNHOLT_API UQPRecipeUnlockedDependency : public UQPAvailabilityDependency
{
	GENERATED_BODY()
public:
	bool AreDependenciesMet(UObject* worldContext) const override;
	/** Appends. */
	UFUNCTION(BlueprintPure)
	void GetRecipes(TArray<TSubclassOf<UQPRecipe>>& out_recipes) const { out_recipes.Append(mRecipes); }

protected:
	UPROPERTY(EditDefaultsOnly)
	TArray<TSubclassOf<UQPRecipe>> mRecipes;
	UPROPERTY(EditDefaultsOnly)
	bool mRequireAllRecipesToBeUnlocked = false;
};

UCLASS(Abstract)
class VARNHOLT_API UQPResearchTreeProgressionDependency : public UQPAvailabilityDependency
{
	GENERATED_BODY()
public:
	bool AreDependenciesMet(UObject* worldContext) const override;
	UFUNCTION(BlueprintPure)
	TMap<TSubclassOf<UQPResearchTree>, EResearchTreeStatus> GetResearchTreeData() const { return mResearchTrees; }

protected:
	UPROPERTY(EditDefaultsOnly)
	TMap<TSubclassOf<UQPResearchTree>, EResearchTreeStatus> mResearchTrees;
	UPROPERTY(EditDefaultsOnly)
	bool mRequireAllTreesToBeMatched = false;
};

/** Those that can be bought again and again count as bought. */
UCLASS(Abstract)
class VARNHOLT_API UQPSchematicPurchasedDependency : public UQPAvailabilityDependency
{
	GENERATED_BODY()
public:
	bool AreDependenciesMet(UObject* worldContext) const override;
	/** Appends. */
	UFUNCTION(BlueprintPure)
	void GetSchematics(TArray<TSubclassOf<UQPSchematic>>& out_schematics) const { out_schematics.Append(mSchematics); }

protected:
	UPROPERTY(EditDefaultsOnly)
	TArray<TSubclassOf<UQPSchematic>> mSchematics;
	UPROPERTY(EditDefaultsOnly)
	bool mRequireAllSchematicsToBePurchased = false;
};

UCLASS(Abstract)
class VARNHOLT_API UQPSchematicNotPurchasedDependency : public UQPSchematicPurchasedDependency
{
	GENERATED_BODY()
public:
	bool AreDependenciesMet(UObject* worldContext) const override;
};

/** Each player for themselves. */
UCLASS(Abstract)
class VARNHOLT_API UQPMessagePlayedDependency : public UQPAvailabilityDependency
{
	GENERATED_BODY()
public:
	bool ArePlayerSpecificDependenciesMet(const AQPPlayerState* player) const override;
	/** Appends. */
	UFUNCTION(BlueprintPure)
	void GetMessages(TArray<UQPMessage*>& out_messages) const { out_messages.Append(mMessages); }

protected:
	UPROPERTY(EditDefaultsOnly)
	TArray<TObjectPtr<UQPMessage>> mMessages;
	UPROPERTY(EditDefaultsOnly)
	bool mRequireAllMessagesToBePlayed = false;
};

UCLASS(Abstract)
class VARNHOLT_API UQPMessageNotPlayedDependency : public UQPMessagePlayedDependency
{
	GENERATED_BODY()
public:
	bool ArePlayerSpecificDependenciesMet(const AQPPlayerState* player) const override;
};

// How far the game has come.

/** The step or a later one. Also names the moment when it begins. */
UCLASS(Abstract)
class VARNHOLT_API UQPCurrentOnboardingStepDependency : public UQPAvailabilityDependency
{
	GENERATED_BODY()
public:
	bool AreDependenciesMet(UObject* worldContext) const override;
	UFUNCTION(BlueprintPure)
	UQPOnboardingStep* GetOnboardingStep() const { return mOnboardingStep; }

protected:
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UQPOnboardingStep> mOnboardingStep;
};

/** No phase counts before the first steps are done. */
UCLASS(Abstract)
class VARNHOLT_API UQPGamePhaseReachedDependency : public UQPAvailabilityDependency
{
	GENERATED_BODY()
public:
	bool AreDependenciesMet(UObject* worldContext) const override;
	UFUNCTION(BlueprintPure)
	EGamePhase GetGamePhase() const { return mGamePhase; }

protected:
	UPROPERTY(EditDefaultsOnly)
	EGamePhase mGamePhase = EGamePhase::EGP_EarlyGame;
	/** Later phases do not count. */
	UPROPERTY(EditDefaultsOnly)
	bool mOnlyAllowInSelectedPhase = false;
};

/** Decided anew with each question. */
UCLASS(Abstract)
class VARNHOLT_API UQPRandomChanceDependency : public UQPAvailabilityDependency
{
	GENERATED_BODY()
public:
	bool AreDependenciesMet(UObject* worldContext) const override;

protected:
	/** From 0 to 1. */
	UPROPERTY(EditDefaultsOnly)
	float mRandomChance = 0.f;
};

/** For a message: none of those that lie in its folder has ended lately at this machine. */
UCLASS(Abstract)
class VARNHOLT_API UQPSameDirNotPlayedDependency : public UQPAvailabilityDependency
{
	GENERATED_BODY()
public:
	bool AreLocalDependenciesMet(UObject* worldContext) const override;

protected:
	/** Seconds. */
	UPROPERTY(EditDefaultsOnly)
	float mTimeInterval = 0.f;
};

// Moments: the story subsystem looks for messages that wait for them. As conditions they are always met.

/** So many of a type within a time. */
UCLASS(Abstract)
class VARNHOLT_API UQPSchematicSpammedDependency : public UQPAvailabilityDependency
{
	GENERATED_BODY()
public:
	/** @param purchaseHistory		when schematics of each type were bought, in seconds */
	bool DoesPurchaseHistoryMatchDependency(double now, const TMap<ESchematicType, TArray<double>>& purchaseHistory) const;

protected:
	UPROPERTY(EditDefaultsOnly)
	ESchematicType mSchematicType = ESchematicType::EST_Custom;
	/** Seconds. */
	UPROPERTY(EditDefaultsOnly)
	float mTimeInterval = 0.f;
	UPROPERTY(EditDefaultsOnly)
	int32 mRequiredPurchaseCount = 0;
};

/** Schematics of a type, bought together. Without a category to match, each has to be of another one. */
UCLASS(Abstract)
class VARNHOLT_API UQPSchematicTypeDependency : public UQPAvailabilityDependency
{
	GENERATED_BODY()
public:
	bool DoesSchematicsMatchDependency(const TArray<TSubclassOf<UQPSchematic>>& purchasedSchematics) const;

protected:
	UPROPERTY(EditDefaultsOnly)
	ESchematicType mSchematicType = ESchematicType::EST_Custom;
	UPROPERTY(EditDefaultsOnly)
	bool mShouldCategoryMatch = false;
	UPROPERTY(EditDefaultsOnly)
	bool mShouldSubCategoriesMatch = false;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPSchematicCategory> mSchematicCategory;
	UPROPERTY(EditDefaultsOnly)
	TArray<TSubclassOf<UQPSchematicCategory>> mSchematicSubcategories;
};

UCLASS(Abstract)
class VARNHOLT_API UQPItemFailedToSinkDependency : public UQPAvailabilityDependency
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintPure)
	TArray<TSubclassOf<UQPItemDescriptor>> GetItemsFailedToSink() const { return mItemsFailedToSink; }

protected:
	UPROPERTY(EditDefaultsOnly)
	TArray<TSubclassOf<UQPItemDescriptor>> mItemsFailedToSink;
};

/** A shipment is sealed. */
UCLASS(Abstract)
class VARNHOLT_API UQPLockSpaceElevatorShipmentDependency : public UQPAvailabilityDependency
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintPure)
	EGamePhase GetGamePhase() const { return mGamePhase; }

protected:
	UPROPERTY(EditDefaultsOnly)
	EGamePhase mGamePhase = EGamePhase::EGP_EarlyGame;
};

UCLASS(Abstract)
class VARNHOLT_API UQPGameCompletedDependency : public UQPAvailabilityDependency
{
	GENERATED_BODY()
};

UCLASS(Abstract)
class VARNHOLT_API UQPSpaceElevatorFullyBuiltDependency : public UQPAvailabilityDependency
{
	GENERATED_BODY()
};

UCLASS(Abstract)
class VARNHOLT_API UQPMessageInterruptedDependency : public UQPAvailabilityDependency
{
	GENERATED_BODY()
};

/** Nothing asks for it yet. */
UCLASS(Abstract)
class VARNHOLT_API UQPProximityToItemDependency : public UQPAvailabilityDependency
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintPure)
	bool GetItemAsResourceNode() const { return mItemAsResourceNode; }

protected:
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPItemDescriptor> mItemClass;
	UPROPERTY(EditDefaultsOnly)
	bool mItemAsResourceNode = false;
};
