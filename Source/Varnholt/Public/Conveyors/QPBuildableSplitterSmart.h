#pragma once

#include "Conveyors/QPBuildableConveyorAttachment.h"
#include "QPBuildableSplitterSmart.generated.h"

/** Where items of a kind go. The kind may also be one of those in QPSplitterRuleDescriptors.h: any, whatever no rule names, what is too much. */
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
 * Sorts the items of a belt by rules that players give it.
 *
 * In each step it takes items into its buffer and chooses an output for each that a belt has room for. The belts behind it take them in
 * their own step; what is not taken is chosen for anew.
 */
UCLASS()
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

	// Its rules. Server; clients see them.

	UFUNCTION(BlueprintCallable)
	void AddSortRule(FSplitterSortRule rule);
	UFUNCTION(BlueprintCallable)
	void RemoveSortRuleAt(int32 index);
	UFUNCTION(BlueprintCallable)
	void SetSortRuleAt(int32 index, FSplitterSortRule rule);
	/** In place of all there were. */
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
	/** An item that waits for the belt of an output. */
	struct FOffer
	{
		int32 Output = INDEX_NONE;
		int32 Slot = INDEX_NONE;
	};

	void TakeItemsIn();
	void FillDistributionTable(float dt);
	/** Its place in the table; INDEX_NONE without one. */
	int32 FindOfferFor(const UQPFactoryConnectionComponent* output) const;

	// Where several outputs are meant, each has a bit.

	/** Outputs whose neighbours would take something. */
	uint32 FindOutputsWithRoom(float dt) const;
	uint32 GetOutputsForItem(TSubclassOf<UQPItemDescriptor> itemClass, uint32 hasRoom, bool isHalfFull) const;
	/**
	 * The output whose turn it is. Where none is possible it answers another one, and the item waits.
	 * @param lastOfKind   the output that had the last item of that kind, if they take turns for it; null for all other kinds
	 */
	int32 ChooseOutput(uint32 possible, const uint8* lastOfKind, int32 preferred) const;

	int32 CountRulesFor(TSubclassOf<UQPItemDescriptor> itemClass) const;
	void AddRule(const FSplitterSortRule& rule);
	/** Kinds that several rules name are dealt to their outputs in turn. */
	void UpdateTurns();
	UFUNCTION()
	void OnRep_SortRules() { OnSortRulesChangedDelegate.Broadcast(); }

	UPROPERTY(EditDefaultsOnly, SaveGame, ReplicatedUsing = OnRep_SortRules)
	TArray<FSplitterSortRule> mSortRules;
	UPROPERTY(EditDefaultsOnly)
	int32 mMaxNumSortRules = 64;
	/** For each of those kinds, the output that had the last one. */
	UPROPERTY(SaveGame)
	TMap<TSubclassOf<UQPItemDescriptor>, uint8> mItemToLastOutputMap;
	/** Where the search begins for all others. */
	UPROPERTY(SaveGame)
	int32 mCurrentOutputIndex = 0;
	UPROPERTY(SaveGame)
	int32 mLastOutputIndex = 0;

	TArray<FOffer> mDistributionTable;
};
