#pragma once

#include "Common/QPSaveInterface.h"
#include "Components/ActorComponent.h"
#include "Inventory/QPInventoryTypes.h"
#include "Online/QPConditionalReplicationInterface.h"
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

/** Filters return true if an item is allowed. Both filters of an inventory have to allow it. The slot is -1 if any slot would do. */
using FItemFilter = TDelegate<bool(TSubclassOf<UObject> itemClass, int32 slot)>;
using FFormFilter = TDelegate<bool(TSubclassOf<UQPItemDescriptor> itemClass, int32 slot)>;
// Delegates that are called immediately, on the thread that made the change
using FNativeSlotChange = TMulticastDelegate<void(int32 slot)>;
using FNativeItemChange = TDelegate<void(TSubclassOf<UQPItemDescriptor> itemClass, int32 count, UQPInventoryComponent* other)>;

/**
 * A row of slots that hold items. Used by machines, containers, vehicles and players alike.
 *
 * The server changes the contents. SetReplicationRelevancyOwner decides which clients receive a copy. Dynamic delegates are always called
 * later, on the game thread.
 *
 * Worker threads change inventories without a lock. So buildings that share an inventory are always ticked by the same thread. The program
 * stops with an error if two threads change an inventory at the same time.
 *
 * Invalid changes are refused with a warning. But adding puts in as many items as fit.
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

	// Size, slots and filters (QPInventoryComponent.cpp)

	/** Sets the default number of slots. Called by the owner in BeginPlay. Slots that Resize added or removed still count. */
	UFUNCTION(BlueprintCallable)
	void SetDefaultSize(int32 size);
	/** Items in removed slots are lost, and no item events are sent for these items. */
	UFUNCTION(BlueprintCallable)
	void Resize(int32 newSize);
	/** Calls Resize if the inventory has fewer slots. */
	void Grow(int32 size);
	UFUNCTION(BlueprintPure)
	int32 GetSizeLinear() const { return mInventoryStacks.Num(); }
	UFUNCTION(BlueprintPure)
	bool IsValidIndex(int32 idx) const { return mInventoryStacks.IsValidIndex(idx); }

	/** Sets the number of items that fit into this slot, whatever their stack size. 0 restores the stack size of the items. */
	UFUNCTION(BlueprintCallable)
	void AddArbitrarySlotSize(int32 index, int32 arbitrarySlotSize);
	UFUNCTION(BlueprintCallable)
	void RemoveArbitrarySlotSize(int32 index);
	/** Restricts the slot to this exact class. Null removes the restriction. */
	UFUNCTION(BlueprintCallable)
	void SetAllowedItemOnIndex(int32 idx, TSubclassOf<UQPItemDescriptor> allowedItemClass);
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPItemDescriptor> GetAllowedItemOnIndex(int32 idx) const;
	/** If idx is -1, only the rules for the whole inventory are checked. */
	UFUNCTION(BlueprintPure)
	bool IsItemAllowed(TSubclassOf<UQPItemDescriptor> itemClass, int32 idx = -1) const;
	/** Number of items of this class that fit into the slot. Null stands for the class in the slot. */
	UFUNCTION(BlueprintPure)
	int32 GetSlotSize(int32 index, TSubclassOf<UQPItemDescriptor> itemDesc = nullptr) const;
	/** Returns the same as GetSlotSize, and caches the stack size in the item. */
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

	/**
	 * Copies contents, allowed items, sizes, filters and listeners. Leaves out ResizeInventoryDelegate and mNativeSlotChangedDelegate.
	 * Sends no item events.
	 */
	void CopyFromOtherComponent(const UQPInventoryComponent* other);
	/** Replaces the stacks slot by slot, without item events. */
	void CopyInTheseItemStacks(const TArray<FInventoryStack>& stacks);

	// Queries (QPInventoryQueries.cpp)

	UFUNCTION(BlueprintPure)
	bool IsEmpty() const;
	UFUNCTION(BlueprintPure)
	bool IsIndexEmpty(int32 idx) const;
	/** Returns the opposite of IsIndexEmpty, so also true for a slot that does not exist. */
	UFUNCTION(BlueprintPure)
	bool IsSomethingOnIndex(int32 idx) const;
	bool IsIndexEmpty_Unsafe(int32 idx) const { return !mInventoryStacks[idx].HasItems(); }
	/** Player whose character owns this inventory. Null for all other owners. */
	AQPPlayerState* GetOwningPlayerState() const;
	/** Returns true if buildings are free, either for all players or for the owner of this inventory. */
	UFUNCTION(BlueprintPure)
	bool GetNoBuildCost() const;

	/** Counts the items of exactly this class. If itemClass is null, counts all items. */
	UFUNCTION(BlueprintPure)
	int32 GetNumItems(TSubclassOf<UQPItemDescriptor> itemClass) const;
	UFUNCTION(BlueprintPure)
	bool HasItems(TSubclassOf<UQPItemDescriptor> itemClass, int32 num) const { return GetNumItems(itemClass) >= num; }

	// Search for slots. These functions return -1 if there is no such slot
	UFUNCTION(BlueprintPure)
	int32 FindEmptyIndex() const;
	UFUNCTION(BlueprintPure)
	int32 FindFirstIndexWithItemType(TSubclassOf<UQPItemDescriptor> itemDescriptor, int32 startIndex = 0) const;
	UFUNCTION(BlueprintPure)
	int32 GetFirstIndexWithItem(int32 StartIndex = 0) const;
	UFUNCTION(BlueprintPure)
	int32 GetFullestStackIndex();

	/** Appends to the array. */
	UFUNCTION(BlueprintCallable)
	void GetInventoryStacks(TArray<FInventoryStack>& out_stacks, bool getEmptyStacks = false) const;
	/** Returns false and an empty stack if the slot does not exist. */
	UFUNCTION(BlueprintPure)
	bool GetStackFromIndex(int32 idx, FInventoryStack& out_stack) const;
	const FInventoryStack& GetStackFromIndex(int32 idx) const;
	/**
	 * Returns the indices of all slots with items of these classes or their subclasses, without duplicates.
	 *
	 * Returns at most `stackLimit` slots, or all if it is -1. They are shared equally among the classes. With `sortResult`, the smallest
	 * stacks of each class come first.
	 */
	UFUNCTION(BlueprintPure)
	TArray<int32> GetRelevantStackIndexes(
		TArray<TSubclassOf<UQPItemDescriptor>> relevantClasses, int32 stackLimit = -1, bool sortResult = false) const;

	/** Returns true if the contents can be changed on this computer. */
	UFUNCTION(BlueprintPure)
	bool HasAuthority() const;

	// Adding and removing (QPInventoryChanges.cpp). These functions can only be used where HasAuthority returns true

	/** Adds as many items as fit, and returns their number. Logs a warning if some do not fit, unless `allowPartialAdd` is true. */
	UFUNCTION(BlueprintCallable)
	virtual int32 AddStack(const FInventoryStack& stack, bool allowPartialAdd = false);
	/** Adds items to one slot: all or none, unless `allowPartialAdd` is true. Returns the number of added items. */
	UFUNCTION(BlueprintCallable)
	virtual int32 AddStackToIndex(
		int32 idx, const FInventoryStack& stack, bool allowPartialAdd = false, UQPInventoryComponent* sourceInventory = nullptr);
	UFUNCTION(BlueprintCallable)
	void AddStacks(const TArray<FInventoryStack>& stacks);
	bool AddItem(const FInventoryItem& item) { return AddStack(FInventoryStack(item)) == 1; }
	/** The caller has to make sure that the slot is empty and accepts the item. */
	int32 AddSingleItemToEmptyIndex_Unsafe(int32 index, const FInventoryItem& item);

	/** Removes items of this class, beginning with the last slot. */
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
	/** Moves items from this slot to the first empty slot. The moved items lose their state. */
	UFUNCTION(BlueprintCallable)
	void SplitStackAtIdx(int32 idx, int32 numItemsToMove);

	UFUNCTION(BlueprintPure)
	bool HasEnoughSpaceForStacks(const TArray<FInventoryStack>& stacks);
	bool HasEnoughSpaceForStack(const FInventoryStack& stack);
	bool HasEnoughSpaceForItem(const FInventoryItem& item) { return HasEnoughSpaceForStack(FInventoryStack(item)); }

	/** Sets the state of the item in the slot, which must not be empty. Sends no item events, only mNativeSlotChangedDelegate. */
	void SetStateOnIndex(int32 index, const FQPDynamicStruct& state);
	/**
	 * Server: removes the state of all items, such as the ammunition in a weapon. Used for copied blueprints, whose cost does not include
	 * ammunition.
	 */
	void ForgetItemStates();
	/** Marks the contents as changed, so that they are replicated to the clients that need them. */
	void MarkInventoryContentsDirty();

	// Sorting (QPInventorySorting.cpp)

	/** Sorts the items, except in slots with special rules. A client can sort only its own player's inventory. */
	UFUNCTION(BlueprintCallable)
	void SortInventory();

	// Replication and saving (QPInventoryReplication.cpp)

	/** Replicates the contents only to clients for which `owner` is relevant. Must not be called in constructors. */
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
	 * Called after every change of a slot, on the server and on clients: another item, another number, or the slot was removed.
	 *
	 * Bind it on the game thread. It is called on the thread that made the change, which may be a worker thread. Listeners must not change
	 * the inventory.
	 */
	FNativeSlotChange mNativeSlotChangedDelegate;
	FNativeItemChange mNativeItemAddedDelegate;
	FNativeItemChange mNativeItemRemovedDelegate;
	FItemFilter mItemFilter;
	FFormFilter mFormFilter;

protected:
	/** Called when items were added or removed. The base implementations call delegates such as OnItemAddedDelegate. */
	virtual void OnItemsAdded(int32 index, int32 num, UQPInventoryComponent* sourceInventory);
	virtual void OnItemsRemoved(int32 index, int32 num, const FInventoryItem& item, UQPInventoryComponent* targetInventory);
	/**
	 * Called before OnItemsAdded and OnItemsRemoved. Not called for replicated changes. `index` can be invalid, because the slot may have
	 * been removed.
	 */
	virtual void OnSlotChanged(int32 index, const FInventoryItem& before);

	/** False if a subclass keeps other data for each slot, which sorting would not move. */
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
	/** Returns true if the item is allowed in the slot, or in any slot for INDEX_NONE. Ignores the free space. */
	bool CanAdd(const TCHAR* action, const FInventoryStack& stack, int32 index) const;
	void SetNumSlots(int32 num);
	/** Replaces the contents, and reports the slots that have changed. */
	void ReplaceStacks(const TArray<FInventoryStack>& stacks);
	/** Resizes mArbitrarySlotSizes and mAllowedItemDescriptors to the number of slots. */
	void FitSlotRules();
	void UpdateRuleFlags();

	/** Number of further items of the same type that fit into the slot. */
	int32 GetFreeSpace(int32 index);
	/** Quick check that may return false for a full slot, if its stack size is not cached. */
	bool IsKnownToBeFull(int32 index) const;
	/** Puts items into an empty slot. */
	void PutInSlot(int32 index, const FInventoryItem& item, int32 num, UQPInventoryComponent* sourceInventory);
	/** Adds items to a slot that already contains items of the same type. */
	void AddToSlot(int32 index, int32 num, UQPInventoryComponent* sourceInventory);
	void TakeFromSlot(int32 index, int32 num, UQPInventoryComponent* targetInventory);
	int32 FindSlotForSplit(const FInventoryStack& stack, int32 numItemsToMove);
	void UpdateRadioactivity(int32 index, TSubclassOf<UQPItemDescriptor> before);

	/** Combines stacks of the same item class in these slots. Ignores items with a state, because they cannot be stacked. */
	void JoinStacks(const TArray<int32>& slots);

	void OnRelevancyOwnerInvalidatedRelevantPropertiesCache();
	/** Client: reports the changes of a slot to the listeners. */
	void TellOfChange(int32 index, const FInventoryStack& before, const FInventoryStack& after);
	static bool NetDeltaSerializeInventoryStacksFast(const FProperty* property, void* value, FNetDeltaSerializeInfo& info);

	UPROPERTY(EditDefaultsOnly)
	int32 mDefaultInventorySize = 1;
	/** Number of slots that Resize has added to the default size. Negative if Resize has removed slots. */
	UPROPERTY(SaveGame)
	int32 mAdjustedSizeDiff = 0;
	UPROPERTY(SaveGame)
	TArray<FInventoryStack> mInventoryStacks;
	/** Size of each slot that has a size of its own. 0 for slots that use the stack size of the item. */
	UPROPERTY(SaveGame)
	TArray<int32> mArbitrarySlotSizes;
	UPROPERTY(SaveGame)
	TArray<TSubclassOf<UQPItemDescriptor>> mAllowedItemDescriptors;
	UPROPERTY(SaveGame)
	bool mCanBeRearrange = true;

	bool mSuppressOnItemAddedDelegate = false;
	bool mSuppressOnItemRemovedDelegate = false;
	bool mLocked = false;
	/** True once a slot was limited to one item class. From then on, mAllowedItemDescriptors is replicated. */
	bool mAnyAllowedItemSet = false;
	/** True once a slot got its own size. From then on, mArbitrarySlotSizes is replicated. */
	bool mAnyArbitrarySlotSizeSet = false;
	/** ID of the thread that is changing the slots, or 0. */
	TAtomic<uint32> mChangingThread = 0;

	UPROPERTY(Transient)
	TScriptInterface<IQPConditionalReplicationInterface> mReplicationRelevancyOwner;
	UPROPERTY(Transient, Replicated)
	FQPConditionalPropertyReplicator mPropertyReplicator;
};
