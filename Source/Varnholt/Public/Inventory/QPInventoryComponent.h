#pragma once

#include "Components/ActorComponent.h"
#include "Inventory/QPInventoryTypes.h"
#include "Online/QPConditionalReplicationInterface.h"
#include "Saving/QPSaveInterface.h"
#include "Templates/Atomic.h"
#include "UObject/ScriptInterface.h"
#include "QPInventoryComponent.generated.h"

class AQPPlayerState;
class UQPInventoryComponent;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_TwoParams(FResizeInventory, int32, oldSize, int32, newSize);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_ThreeParams(
	FOnItemAdded, TSubclassOf<UQPItemDescriptor>, itemClass, int32, numAdded, UQPInventoryComponent*, sourceInventory);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_ThreeParams(
	FOnItemRemoved, TSubclassOf<UQPItemDescriptor>, itemClass, int32, numRemoved, UQPInventoryComponent*, targetInventory);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnSlotUpdated, int32, index);

/** Which classes an inventory takes. The slot is -1 where the inventory as a whole is meant. */
using FItemFilter = TDelegate<bool(TSubclassOf<UObject> itemClass, int32 slot)>;
using FFormFilter = TDelegate<bool(TSubclassOf<UQPItemDescriptor> itemClass, int32 slot)>;
// Heard at once, on whatever thread made the change.
using FNativeSlotChange = TMulticastDelegate<void(int32 slot)>;
using FNativeItemChange = TDelegate<void(TSubclassOf<UQPItemDescriptor> itemClass, int32 count, UQPInventoryComponent* other)>;

/**
 * A row of slots that hold items: the one inventory of the game, for machines, containers, vehicles and players alike.
 *
 * The server changes it and clients see a copy, if its owner calls it relevant for them. Factory workers change the inventories of
 * the building they tick and of what is docked there, which takes no lock: a second worker that comes in meanwhile is a mistake in
 * who ticks together, and stops the program. Script listeners always hear of changes later, on the game thread.
 *
 * What cannot be done is refused with a warning and changes nothing. Adding is the exception: what fits stays.
 */
UCLASS(meta = (BlueprintSpawnableComponent))
class VARNHOLT_API UQPInventoryComponent : public UActorComponent,
										   public IQPSaveInterface,
										   public IQPConditionalReplicationInterface
{
	GENERATED_BODY()
public:
	UQPInventoryComponent();

	void BeginPlay() override;
	void PostLoad() override;

	// Size, slots and filters (QPInventoryComponent.cpp).

	/** Owners call it as they begin play. What Resize added or took comes on top. */
	UFUNCTION(BlueprintCallable)
	void SetDefaultSize(int32 size);
	/** The items of dropped slots are gone, without item events. */
	UFUNCTION(BlueprintCallable)
	void Resize(int32 newSize);
	UFUNCTION(BlueprintPure)
	int32 GetSizeLinear() const { return mInventoryStacks.Num(); }
	UFUNCTION(BlueprintPure)
	bool IsValidIndex(int32 idx) const { return mInventoryStacks.IsValidIndex(idx); }

	/** Instead of the stack size of the item; 0 is that again. */
	UFUNCTION(BlueprintCallable)
	void AddArbitrarySlotSize(int32 index, int32 arbitrarySlotSize);
	UFUNCTION(BlueprintCallable)
	void RemoveArbitrarySlotSize(int32 index);
	/** The slot then takes that very class and none derived from it; null lifts the restriction. */
	UFUNCTION(BlueprintCallable)
	void SetAllowedItemOnIndex(int32 idx, TSubclassOf<UQPItemDescriptor> allowedItemClass);
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPItemDescriptor> GetAllowedItemOnIndex(int32 idx) const;
	/** An index of -1 asks for the inventory as a whole. */
	UFUNCTION(BlueprintPure)
	bool IsItemAllowed(TSubclassOf<UQPItemDescriptor> itemClass, int32 idx = -1) const;
	/** How many of these items the slot takes, or of those in it. */
	UFUNCTION(BlueprintPure)
	int32 GetSlotSize(int32 index, TSubclassOf<UQPItemDescriptor> itemDesc = nullptr) const;
	/** The same, remembered in the item. */
	int32 GetSlotSizeForItem(int32 index, TSubclassOf<UQPItemDescriptor> itemDesc, FInventoryItem& item) const;

	UFUNCTION(BlueprintPure)
	bool GetCanBeRearranged() const { return mCanBeRearrange; }
	UFUNCTION(BlueprintCallable)
	void SetCanBeRearranged(bool canBeRearranged);
	/** A locked inventory accepts nothing. */
	UFUNCTION(BlueprintPure)
	bool IsLocked() const { return mLocked; }
	UFUNCTION(BlueprintCallable)
	void SetLocked(bool locked) { mLocked = locked; }
	bool GetSuppressOnItemAddedDelegate() const { return mSuppressOnItemAddedDelegate; }
	void SetSuppressOnItemAddedDelegate(bool suppress) { mSuppressOnItemAddedDelegate = suppress; }
	void SetSuppressOnItemRemovedDelegate(bool suppress) { mSuppressOnItemRemovedDelegate = suppress; }

	/** Contents, rules, filters and listeners, except those of the size and of mNativeSlotChangedDelegate. No item events. */
	void CopyFromOtherComponent(const UQPInventoryComponent* other);
	/** Slot by slot, without item events. */
	void CopyInTheseItemStacks(const TArray<FInventoryStack>& stacks);

	// Queries (QPInventoryQueries.cpp).

	UFUNCTION(BlueprintPure)
	bool IsEmpty() const;
	UFUNCTION(BlueprintPure)
	bool IsIndexEmpty(int32 idx) const;
	/** True for a slot that does not exist. */
	UFUNCTION(BlueprintPure)
	bool IsSomethingOnIndex(int32 idx) const;
	bool IsIndexEmpty_Unsafe(int32 idx) const { return !mInventoryStacks[idx].HasItems(); }
	/** Null unless a player's body carries it. */
	AQPPlayerState* GetOwningPlayerState() const;
	/** Whether the world or the player builds for nothing. */
	UFUNCTION(BlueprintPure)
	bool GetNoBuildCost() const;

	/** Of exactly that class; without a class, all. */
	UFUNCTION(BlueprintPure)
	int32 GetNumItems(TSubclassOf<UQPItemDescriptor> itemClass) const;
	UFUNCTION(BlueprintPure)
	bool HasItems(TSubclassOf<UQPItemDescriptor> itemClass, int32 num) const { return GetNumItems(itemClass) >= num; }

	// All of these answer -1 when there is none.
	UFUNCTION(BlueprintPure)
	int32 FindEmptyIndex() const;
	UFUNCTION(BlueprintPure)
	int32 FindFirstIndexWithItemType(TSubclassOf<UQPItemDescriptor> itemDescriptor, int32 startIndex = 0) const;
	UFUNCTION(BlueprintPure)
	int32 GetFirstIndexWithItem(int32 StartIndex = 0) const;
	UFUNCTION(BlueprintPure)
	int32 GetFullestStackIndex();

	/** Appends. */
	UFUNCTION(BlueprintCallable)
	void GetInventoryStacks(TArray<FInventoryStack>& out_stacks, bool getEmptyStacks = false) const;
	/** False, and an empty stack, for a slot that does not exist. */
	UFUNCTION(BlueprintPure)
	bool GetStackFromIndex(int32 idx, FInventoryStack& out_stack) const;
	const FInventoryStack& GetStackFromIndex(int32 idx) const;
	/**
	 * The slots that hold items of these classes or below them, each once.
	 *
	 * With a limit, the classes that fill most slots give up theirs first. Sorted, the smallest stacks of each class come first.
	 */
	UFUNCTION(BlueprintPure)
	TArray<int32> GetRelevantStackIndexes(
		TArray<TSubclassOf<UQPItemDescriptor>> relevantClasses, int32 stackLimit = -1, bool sortResult = false) const;

	/** Whether this machine may change the contents. */
	UFUNCTION(BlueprintPure)
	bool HasAuthority() const;

	// Adding and removing (QPInventoryChanges.cpp). All need authority.

	/** Joins what is there, then takes empty slots. Answers how many were added; `allowPartialAdd` only spares the warning. */
	UFUNCTION(BlueprintCallable)
	virtual int32 AddStack(const FInventoryStack& stack, bool allowPartialAdd = false);
	/** All or nothing, unless a part is allowed. */
	UFUNCTION(BlueprintCallable)
	virtual int32 AddStackToIndex(
		int32 idx, const FInventoryStack& stack, bool allowPartialAdd = false, UQPInventoryComponent* sourceInventory = nullptr);
	UFUNCTION(BlueprintCallable)
	void AddStacks(const TArray<FInventoryStack>& stacks);
	bool AddItem(const FInventoryItem& item) { return AddStack(FInventoryStack(item)) == 1; }
	/** For callers that know that the slot is empty and takes the item. */
	int32 AddSingleItemToEmptyIndex_Unsafe(int32 index, const FInventoryItem& item);

	/** From the last slot to the first. */
	UFUNCTION(BlueprintCallable)
	void Remove(TSubclassOf<UQPItemDescriptor> itemClass, int32 num);
	UFUNCTION(BlueprintCallable)
	void RemoveFromIndex(int32 idx, int32 num, UQPInventoryComponent* targetInventory = nullptr);
	UFUNCTION(BlueprintCallable)
	void RemoveAllFromIndex(int32 idx, UQPInventoryComponent* targetInventory = nullptr);
	UFUNCTION(BlueprintCallable)
	void Empty();

	UFUNCTION(BlueprintPure)
	bool CanSplitStackAtIdx(int32 idx);
	/** The items that move go to the first empty slot, and have no state. */
	UFUNCTION(BlueprintCallable)
	void SplitStackAtIdx(int32 idx, int32 numItemsToMove);

	UFUNCTION(BlueprintPure)
	bool HasEnoughSpaceForStacks(const TArray<FInventoryStack>& stacks);
	bool HasEnoughSpaceForStack(const FInventoryStack& stack);
	bool HasEnoughSpaceForItem(const FInventoryItem& item) { return HasEnoughSpaceForStack(FInventoryStack(item)); }

	/** The slot has to hold something. No event. */
	void SetStateOnIndex(int32 index, const FQPDynamicStruct& state);
	/** Server: all become like new ones. Drawings pay for items, not for what is in them: cartridges, fuel. */
	void ForgetItemStates();
	/** Those who look into it hear what is in it now. */
	void MarkInventoryContentsDirty();

	// Sorting (QPInventorySorting.cpp).

	/** Slots with a rule of their own keep what they have. On a client this asks the server, which hears only the owner. */
	UFUNCTION(BlueprintCallable)
	void SortInventory();

	// Replication and saving (QPInventoryReplication.cpp).

	/** The contents then reach only those for whom that object is relevant too. Not in constructors. */
	void SetReplicationRelevancyOwner(UObject* owner);

	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void GetConditionalReplicatedProps(TArray<FQPCondReplicatedProperty>& out_properties) const override;
	bool IsPropertyRelevantForConnection(UNetConnection* connection, const FProperty* property) const override;
	void Serialize(FArchive& archive) override;
	bool ShouldSave_Implementation() const override { return true; }
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	UPROPERTY(Transient, BlueprintAssignable)
	FResizeInventory ResizeInventoryDelegate;
	UPROPERTY(Transient, BlueprintAssignable)
	FOnItemAdded OnItemAddedDelegate;
	UPROPERTY(Transient, BlueprintAssignable)
	FOnItemRemoved OnItemRemovedDelegate;
	UPROPERTY(Transient, BlueprintAssignable)
	FOnSlotUpdated OnSlotUpdatedDelegate;
	/**
	 * The slot now holds something else, or another number of it, or is gone: by whatever way, on the server and on clients.
	 *
	 * For those who keep something beside the slots. Bind on the game thread; the call comes on the thread that made the change, in the
	 * factory pass a worker's. Listeners look, and change nothing in the inventory.
	 */
	FNativeSlotChange mNativeSlotChangedDelegate;
	FNativeItemChange mNativeItemAddedDelegate;
	FNativeItemChange mNativeItemRemovedDelegate;
	FItemFilter mItemFilter;
	FFormFilter mFormFilter;

protected:
	/** Items were added or taken, which those who listen for items hear of. */
	virtual void OnItemsAdded(int32 index, int32 num, UQPInventoryComponent* sourceInventory);
	virtual void OnItemsRemoved(int32 index, int32 num, const FInventoryItem& item, UQPInventoryComponent* targetInventory);
	/** Any change of a slot that this machine made itself, before the above. The slot may be gone; `before` is what lay there. */
	virtual void OnSlotChanged(int32 index, const FInventoryItem& before);

	/** Off where other things belong to the slots. */
	bool mCanBeSorted = true;

	UFUNCTION(Server, Reliable, WithValidation)
	void Server_SortInventory();

	UFUNCTION()
	void OnRep_InventoryStacks(const TArray<FInventoryStack>& oldStacks);
	UFUNCTION()
	void OnRep_AllowedItemDescriptors(const TArray<TSubclassOf<UQPItemDescriptor>>& previousAllowedItems);
	UFUNCTION()
	void OnRep_ArbitrarySlotSizes(const TArray<int32>& previousArbitrarySlotSizes);

private:
	struct FChange;

	void CheckHasSlots() const;
	/** Whether that may be put in at all, into any slot for INDEX_NONE; if not, the log says why. Room is another question. */
	bool CanAdd(const TCHAR* action, const FInventoryStack& stack, int32 index) const;
	void SetNumSlots(int32 num);
	/** Takes over another content, and tells of the slots that differ. */
	void ReplaceStacks(const TArray<FInventoryStack>& stacks);
	/** Gives each slot its entry in the arrays beside the stacks. */
	void FitSlotRules();
	void UpdateRuleFlags();

	/** How many more such items the slot takes beside those in it. */
	int32 GetFreeSpace(int32 index);
	/** Without asking anybody: by the slot's own size, or else by the stack size that the item remembers. */
	bool IsKnownToBeFull(int32 index) const;
	/** Into an empty slot. */
	void PutInSlot(int32 index, const FInventoryItem& item, int32 num, UQPInventoryComponent* sourceInventory);
	/** To their like. */
	void AddToSlot(int32 index, int32 num, UQPInventoryComponent* sourceInventory);
	void TakeFromSlot(int32 index, int32 num, UQPInventoryComponent* targetInventory);
	int32 FindSlotForSplit(const FInventoryStack& stack, int32 numItemsToMove);
	void UpdateRadioactivity(int32 index, TSubclassOf<UQPItemDescriptor> before);

	/** Leaves in these slots no more than one stack of a kind that is not full, items with a state aside. */
	void JoinStacks(const TArray<int32>& slots);

	void OnRelevancyOwnerInvalidatedRelevantPropertiesCache();
	/** The arrival of other items in a slot, for listeners on a client. */
	void TellOfChange(int32 index, const FInventoryStack& before, const FInventoryStack& after);
	static bool NetDeltaSerializeInventoryStacksFast(const FProperty* property, void* value, FNetDeltaSerializeInfo& info);

	UPROPERTY(EditDefaultsOnly)
	int32 mDefaultInventorySize = 1;
	/** How many slots Resize has added to the default size. */
	UPROPERTY(SaveGame)
	int32 mAdjustedSizeDiff = 0;
	UPROPERTY(SaveGame)
	TArray<FInventoryStack> mInventoryStacks;
	/** 0 where the stack size of the item counts. */
	UPROPERTY(SaveGame)
	TArray<int32> mArbitrarySlotSizes;
	UPROPERTY(SaveGame)
	TArray<TSubclassOf<UQPItemDescriptor>> mAllowedItemDescriptors;
	UPROPERTY(SaveGame)
	bool mCanBeRearrange = true;

	bool mSuppressOnItemAddedDelegate = false;
	bool mSuppressOnItemRemovedDelegate = false;
	bool mLocked = false;
	/** Whether a slot ever had a rule of that kind. Until then the rules are not sent; that the last one was lifted is. */
	bool mAnyAllowedItemSet = false;
	bool mAnyArbitrarySlotSizeSet = false;
	/** The thread that changes the slots at the moment, or 0. */
	TAtomic<uint32> mChangingThread = 0;

	UPROPERTY(Transient)
	TScriptInterface<IQPConditionalReplicationInterface> mReplicationRelevancyOwner;
	UPROPERTY(Transient, Replicated)
	FQPConditionalPropertyReplicator mPropertyReplicator;
};
