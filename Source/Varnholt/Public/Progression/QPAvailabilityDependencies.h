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

// Conditions for schematics, research trees and messages. The game's content (the `Content` folder) derives its classes from these.

// Conditions on how often players have built, consumed, killed or crafted something. Always met on clients, which lack these statistics

UENUM(BlueprintType)
enum class EActorBuiltDependencyType : uint8
{
	/** Highest number of actors of the class that existed at the same time. */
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

// Conditions with a list. If the mRequireAll... member is true, all entries have to match, otherwise at least one

/** As a condition, ignores the amounts in mItems. As a trigger, needs at least the given amount of one item. */
UCLASS(Abstract)
class VARNHOLT_API UQPItemPickedUpDependency : public UQPAvailabilityDependency
{
	GENERATED_BODY()
public:
	bool AreDependenciesMet(UObject* worldContext) const override;
	bool DoesItemAmountMatchDependency(const FItemAmount& itemAmount) const;
	/** Replaces the contents of the map. */
	UFUNCTION(BlueprintPure)
	void GetItemAmounts(TMap<TSubclassOf<UQPItemDescriptor>, int32>& out_items) const { out_items = mItems; }
	/** Replaces the contents of the array. */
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
	/** Appends to the array. */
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

/** Met when the schematics are purchased. Repeatable schematics always count as purchased, because their purchases are not recorded. */
UCLASS(Abstract)
class VARNHOLT_API UQPSchematicPurchasedDependency : public UQPAvailabilityDependency
{
	GENERATED_BODY()
public:
	bool AreDependenciesMet(UObject* worldContext) const override;
	/** Appends to the array. */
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

/** Met when the player has heard the messages in mMessages. Checked for each player separately. */
UCLASS(Abstract)
class VARNHOLT_API UQPMessagePlayedDependency : public UQPAvailabilityDependency
{
	GENERATED_BODY()
public:
	bool ArePlayerSpecificDependenciesMet(const AQPPlayerState* player) const override;
	/** Appends to the array. */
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

// Conditions on the progress of the game

/** Met in the given onboarding step and in all later ones. Messages with this dependency play when the step begins. */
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

/** Met when the game has reached the phase, but never before the onboarding is completed or skipped. */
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
	/** If true, the condition is no longer met in later phases. */
	UPROPERTY(EditDefaultsOnly)
	bool mOnlyAllowInSelectedPhase = false;
};

/** Met at random. Each check uses a new random number, so the result may change from check to check. */
UCLASS(Abstract)
class VARNHOLT_API UQPRandomChanceDependency : public UQPAvailabilityDependency
{
	GENERATED_BODY()
public:
	bool AreDependenciesMet(UObject* worldContext) const override;

protected:
	/** Probability that the condition is met, from 0 to 1. */
	UPROPERTY(EditDefaultsOnly)
	float mRandomChance = 0.f;
};

/** Prevents messages from the same asset folder from playing shortly after each other. */
UCLASS(Abstract)
class VARNHOLT_API UQPSameDirNotPlayedDependency : public UQPAvailabilityDependency
{
	GENERATED_BODY()
public:
	bool AreLocalDependenciesMet(UObject* worldContext) const override;

protected:
	/** Minimum time between two messages from the same asset folder, in seconds. */
	UPROPERTY(EditDefaultsOnly)
	float mTimeInterval = 0.f;
};

// Triggers of messages. Each class stands for an event that plays messages. Triggers never prevent a message from playing

/** Triggers when the required number of schematics of a type was purchased within the time interval. */
UCLASS(Abstract)
class VARNHOLT_API UQPSchematicSpammedDependency : public UQPAvailabilityDependency
{
	GENERATED_BODY()
public:
	/** @param purchaseHistory		purchase times for each schematic type, in seconds */
	bool DoesPurchaseHistoryMatchDependency(double now, const TMap<ESchematicType, TArray<double>>& purchaseHistory) const;

protected:
	UPROPERTY(EditDefaultsOnly)
	ESchematicType mSchematicType = ESchematicType::EST_Custom;
	/** Time within which the purchases have to be made, in seconds. */
	UPROPERTY(EditDefaultsOnly)
	float mTimeInterval = 0.f;
	UPROPERTY(EditDefaultsOnly)
	int32 mRequiredPurchaseCount = 0;
};

/**
 * Trigger for purchasing several schematics of a type at once.
 *
 * - mShouldCategoryMatch: all of them must belong to mSchematicCategory.
 * - mShouldSubCategoriesMatch: at least one must belong to one of mSchematicSubcategories.
 * - If neither is set, all of them must have different categories and subcategories.
 */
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

/** Trigger of messages that are played when a shipment of the space elevator is sealed. */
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

/** Not used yet: no event triggers it. */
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
