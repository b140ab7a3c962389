#pragma once

#include "Conveyors/QPBuildableConveyorAttachment.h"
#include "QPBuildableSplitterSmart.generated.h"

/**
 * Rule that sends items of a class to an output. Instead of an item class, the rule can contain one of the classes in
 * QPSplitterRuleDescriptors.h. These stand for any item, for items without a rule, and for items for which no other output has room.
 */
USTRUCT(BlueprintType)
struct VARNHOLT_API FSplitterSortRule
{
	GENERATED_BODY()

	FSplitterSortRule() = default;
	FSplitterSortRule(TSubclassOf<UQPItemDescriptor> itemClass, int32 outputIndex)
		: ItemClass(itemClass), OutputIndex(outputIndex)
	{
	}

	UPROPERTY(EditAnywhere, BlueprintReadWrite, SaveGame)
	TSubclassOf<UQPItemDescriptor> ItemClass;
	UPROPERTY(EditAnywhere, BlueprintReadWrite, SaveGame)
	int32 OutputIndex = INDEX_NONE;
};

DECLARE_DYNAMIC_MULTICAST_DELEGATE(FOnSortRulesChanged);

/**
 * Sorts the items of a belt by rules that players set.
 *
 * In each factory step, the splitter takes items into its buffer and assigns them to outputs with room. The neighbors pull their items in
 * their own step. Items that are left are assigned again in the next step.
 */
UCLASS(Abstract)
class VARNHOLT_API AQPBuildableSplitterSmart : public AQPBuildableConveyorAttachment
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void TakePlaceOf(const AQPBuildable& old, TSubclassOf<UQPRecipe> recipe) override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	void Factory_Tick(float dt) override;
	bool Factory_PeekOutput_Implementation(const UQPFactoryConnectionComponent* connection, TArray<FInventoryItem>& out_items,
		TSubclassOf<UQPItemDescriptor> type) const override;
	bool Factory_GrabOutput_Implementation(UQPFactoryConnectionComponent* connection, FInventoryItem& out_item,
		float& out_OffsetBeyond, TSubclassOf<UQPItemDescriptor> type) override;

	// Rules. Changed on the server, replicated to clients.

	UFUNCTION(BlueprintCallable)
	void AddSortRule(FSplitterSortRule rule);
	UFUNCTION(BlueprintCallable)
	void RemoveSortRuleAt(int32 index);
	UFUNCTION(BlueprintCallable)
	void SetSortRuleAt(int32 index, FSplitterSortRule rule);
	UFUNCTION(BlueprintCallable)
	void SetSortRules(const TArray<FSplitterSortRule>& rules);
	UFUNCTION(BlueprintPure)
	FSplitterSortRule GetSortRuleAt(int32 index) const;
	UFUNCTION(BlueprintPure)
	TArray<FSplitterSortRule> GetSortRules() const { return mSortRules; }
	UFUNCTION(BlueprintPure)
	bool IsValidSortRuleAt(int32 index) const { return mSortRules.IsValidIndex(index); }
	UFUNCTION(BlueprintPure)
	int32 GetNumSortRules() const { return mSortRules.Num(); }
	UFUNCTION(BlueprintPure)
	int32 GetMaxNumSortRules() const { return mMaxNumSortRules; }

	UPROPERTY(BlueprintAssignable)
	FOnSortRulesChanged OnSortRulesChangedDelegate;

private:
	/** A buffered item that is assigned to an output. */
	struct FOffer
	{
		int32 Output = INDEX_NONE;
		int32 Slot = INDEX_NONE;
	};

	void TakeItemsIn();
	void FillDistributionTable(float dt);
	/** Returns the index in mDistributionTable of the item assigned to the given output. INDEX_NONE if there is none. */
	int32 FindOfferFor(const UQPFactoryConnectionComponent* output) const;

	// Sets of outputs are bit masks: bit 0 stands for mOutputs[0]

	/** Returns the outputs whose neighbor can take an item in this factory step. `dt` is its length in seconds. */
	uint32 FindOutputsWithRoom(float dt) const;
	uint32 GetOutputsForItem(TSubclassOf<UQPItemDescriptor> itemClass, uint32 hasRoom, bool isHalfFull) const;
	/**
	 * Returns the index of the output for an item. If this output is not in `possible`, the item has to wait.
	 * @param possible   bit mask of the outputs that can take the item now
	 * @param lastOfKind   output of the last item of the same class. The next possible output is chosen. Null to use `preferred`
	 * @param preferred   output to use if lastOfKind is null. If it is not possible, the output after mLastOutputIndex is returned
	 */
	int32 ChooseOutput(uint32 possible, const uint8* lastOfKind, int32 preferred) const;

	int32 CountRulesFor(TSubclassOf<UQPItemDescriptor> itemClass) const;
	void AddRule(const FSplitterSortRule& rule);
	/** Updates the keys of mItemToLastOutputMap: the item classes with several rules. Has to be called after each change of the rules. */
	void UpdateTurns();
	UFUNCTION()
	void OnRep_SortRules() { OnSortRulesChangedDelegate.Broadcast(); }

	UPROPERTY(EditDefaultsOnly, SaveGame, ReplicatedUsing = OnRep_SortRules)
	TArray<FSplitterSortRule> mSortRules;
	UPROPERTY(EditDefaultsOnly)
	int32 mMaxNumSortRules = 64;
	/** Last output for each item class that occurs in several rules. The outputs of these rules take turns. */
	UPROPERTY(SaveGame)
	TMap<TSubclassOf<UQPItemDescriptor>, uint8> mItemToLastOutputMap;
	/** Output that is tried first for items whose class is not in mItemToLastOutputMap. */
	UPROPERTY(SaveGame)
	int32 mCurrentOutputIndex = 0;
	UPROPERTY(SaveGame)
	int32 mLastOutputIndex = 0;

	TArray<FOffer> mDistributionTable;
};
