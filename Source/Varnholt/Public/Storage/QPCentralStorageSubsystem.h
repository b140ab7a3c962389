#pragma once

#include "Common/QPSaveInterface.h"
#include "Common/QPSubsystem.h"
#include "Inventory/QPInventoryTypes.h"
#include "QPCentralStorageSubsystem.generated.h"

class AQPCentralStorageContainer;
class UQPInventoryComponent;

DECLARE_DYNAMIC_MULTICAST_DELEGATE(FOnCentralStorageAddedOrRemoved);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnCentralStorageNewItemAdded, TSubclassOf<UQPItemDescriptor>, itemClass);
/** Called when the stored amount of an item has changed. If itemClass is null, the amounts of all items may have changed. */
DECLARE_DYNAMIC_MULTICAST_DELEGATE_TwoParams(
	FOnCentralStorageItemAmountUpdated, TSubclassOf<UQPItemDescriptor>, itemClass, int32, newAmount);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_TwoParams(
	FOnCentralStorageItemLimitReachedUpdated, TSubclassOf<UQPItemDescriptor>, itemClass, bool, reached);

/** Stores the items that containers and players upload. All players can pay with them. Changed on the server and replicated. */
UCLASS()
class VARNHOLT_API AQPCentralStorageSubsystem : public AQPSubsystem, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	AQPCentralStorageSubsystem();

	static AQPCentralStorageSubsystem* Get(const UWorld* world);
	UFUNCTION(BlueprintPure)
	static AQPCentralStorageSubsystem* Get(const UObject* worldContext);

	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool ShouldSave_Implementation() const override { return true; }
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	void DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos) override;

	UFUNCTION(BlueprintPure)
	int32 GetNumItemsFromCentralStorage(TSubclassOf<UQPItemDescriptor> itemClass) const;
	UFUNCTION(BlueprintPure)
	void GetAllItemsFromCentralStorage(TArray<FItemAmount>& out_items) const { out_items = mStoredItems; }
	/** Maximum number of items of this type that the storage can contain. */
	UFUNCTION(BlueprintPure)
	int32 GetCentralStorageItemLimit(TSubclassOf<UQPItemDescriptor> itemClass) const;
	UFUNCTION(BlueprintPure)
	int32 GetCentralStorageItemStackLimit() const { return mItemStackLimit; }
	UFUNCTION(BlueprintPure)
	bool CanUploadItemsToCentralStorage(TSubclassOf<UQPItemDescriptor> itemClass) const;

	/** Moves one item to the storage. The first item of a type always fits. Refuses items whose state would be lost. */
	bool UploadItemFromInventoryToCentralStorage(
		UQPInventoryComponent* inventory, int32 index, TSubclassOf<UQPItemDescriptor> itemClass);

	// Uploads. Containers and players upload one item at a time. Their timers contain the seconds since the current upload started

	static constexpr float NotUploading = -1.f;
	/** Advances the timer while an item can be uploaded. Returns true when an upload is complete. Can be called on any thread. */
	bool TickUploadTimer(float& timer, float period, float dt, const UQPInventoryComponent& inventory) const;
	/** Moves the first item that can be uploaded to the storage. Has to be called when TickUploadTimer returns true. */
	void UploadNextItem(float& timer, float period, UQPInventoryComponent& inventory);

	/** Removes up to `amount` items, and returns the number of removed items. */
	int32 TryRemoveItemsFromCentralStorage(TSubclassOf<UQPItemDescriptor> itemClass, int32 amount);
	/** Sorts the items in the same order as in inventories. */
	UFUNCTION(BlueprintCallable)
	void SortItemsInStorage();

	/** Seconds for uploading one item. */
	UFUNCTION(BlueprintPure)
	float GetCentralStorageTimeToUpload() const;

	// Containers in the world. Server only

	void AddCentralStorage(AQPCentralStorageContainer* centralStorage);
	void RemoveCentralStorage(AQPCentralStorageContainer* centralStorage);
	UFUNCTION(BlueprintPure)
	bool IsCentralStorageBuilt() const { return !mCentralStorages.IsEmpty(); }
	UFUNCTION(BlueprintPure)
	TArray<AQPCentralStorageContainer*> GetCentralStorageContainers() const
	{
		return TArray<AQPCentralStorageContainer*>(mCentralStorages);
	}

	UPROPERTY(BlueprintAssignable)
	FOnCentralStorageAddedOrRemoved CentralStorageAddedOrRemoved;
	UPROPERTY(BlueprintAssignable)
	FOnCentralStorageNewItemAdded mOnCentralStorageNewItemAddedDelegate;
	UPROPERTY(BlueprintAssignable)
	FOnCentralStorageItemAmountUpdated mOnCentralStorageItemAmountUpdatedDelegate;
	UPROPERTY(BlueprintAssignable)
	FOnCentralStorageItemLimitReachedUpdated mOnCentralStorageItemLimitReachedUpdated;

private:
	bool CanUploadFromInventory(const UQPInventoryComponent& inventory) const;
	FItemAmount* FindItem(TSubclassOf<UQPItemDescriptor> itemClass);
	void ReportLimit(TSubclassOf<UQPItemDescriptor> itemClass, bool reached);

	UFUNCTION(NetMulticast, Reliable)
	void Client_NewItemAddedToCentralStorage(TSubclassOf<UQPItemDescriptor> itemClass);
	UFUNCTION()
	void OnRep_StorageUpdated();
	UFUNCTION()
	void UpdateItemStackLimit();

	UPROPERTY()
	TArray<TObjectPtr<AQPCentralStorageContainer>> mCentralStorages;

	/** Contains an entry for each item type that was ever stored, even if its amount is 0 now. */
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_StorageUpdated)
	TArray<FItemAmount> mStoredItems;
	UPROPERTY(Replicated)
	int32 mItemStackLimit = 0;
	/** Values that were last reported to the listeners: true if the storage can take no more items of this type. */
	TMap<TSubclassOf<UQPItemDescriptor>, bool> mIsItemLimitReached;
};
