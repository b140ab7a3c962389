#pragma once

#include "Framework/QPSubsystem.h"
#include "Inventory/QPInventoryTypes.h"
#include "Saving/QPSaveInterface.h"
#include "QPCentralStorageSubsystem.generated.h"

class AQPCentralStorageContainer;
class UQPInventoryComponent;

DECLARE_DYNAMIC_MULTICAST_DELEGATE(FOnCentralStorageAddedOrRemoved);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnCentralStorageNewItemAdded, TSubclassOf<UQPItemDescriptor>, itemClass);
/** Without a class, everything may have changed. */
DECLARE_DYNAMIC_MULTICAST_DELEGATE_TwoParams(
	FOnCentralStorageItemAmountUpdated, TSubclassOf<UQPItemDescriptor>, itemClass, int32, newAmount);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_TwoParams(
	FOnCentralStorageItemLimitReachedUpdated, TSubclassOf<UQPItemDescriptor>, itemClass, bool, reached);

/** Holds the items that containers upload, for all players to pay from. Changed on the server, read everywhere. */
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
	/** How many of a kind fit. */
	UFUNCTION(BlueprintPure)
	int32 GetCentralStorageItemLimit(TSubclassOf<UQPItemDescriptor> itemClass) const;
	UFUNCTION(BlueprintPure)
	int32 GetCentralStorageItemStackLimit() const { return mItemStackLimit; }
	UFUNCTION(BlueprintPure)
	bool CanUploadItemsToCentralStorage(TSubclassOf<UQPItemDescriptor> itemClass) const;

	/** Moves one item out of a slot. The first of its kind always fits; one with a state of its own would lose it, and stays. */
	bool UploadItemFromInventoryToCentralStorage(
		UQPInventoryComponent* inventory, int32 index, TSubclassOf<UQPItemDescriptor> itemClass);

	// What uploads its items one after the other keeps a timer, in seconds.

	static constexpr float NotUploading = -1.f;
	/** Counts while something in there may go. True once the next item is due. Any thread. */
	bool TickUploadTimer(float& timer, float period, float dt, const UQPInventoryComponent& inventory) const;
	/** Takes the item that is due, from the first slot that may give one. */
	void UploadNextItem(float& timer, float period, UQPInventoryComponent& inventory);

	/** Answers how many came out. */
	int32 TryRemoveItemsFromCentralStorage(TSubclassOf<UQPItemDescriptor> itemClass, int32 amount);
	/** As inventories are sorted. */
	UFUNCTION(BlueprintCallable)
	void SortItemsInStorage();

	/** Seconds that a container needs for one item. */
	UFUNCTION(BlueprintPure)
	float GetCentralStorageTimeToUpload() const;

	// The containers of the world. On the server.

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

	/** One for each kind that ever was here. */
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_StorageUpdated)
	TArray<FItemAmount> mStoredItems;
	UPROPERTY(Replicated)
	int32 mItemStackLimit = 0;
	/** What listeners were told last. */
	TMap<TSubclassOf<UQPItemDescriptor>, bool> mIsItemLimitReached;
};
