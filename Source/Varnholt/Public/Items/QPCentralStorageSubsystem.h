#pragma once

#include "Framework/QPSubsystem.h"
#include "Items/QPInventoryTypes.h"
#include "Saving/QPSaveInterface.h"
#include "QPCentralStorageSubsystem.generated.h"

class UQPInventoryComponent;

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

	/** Moves one item out of a slot. The first of its kind always fits. */
	bool UploadItemFromInventoryToCentralStorage(
		UQPInventoryComponent* inventory, int32 index, TSubclassOf<UQPItemDescriptor> itemClass);
	/** Answers how many came out. */
	int32 TryRemoveItemsFromCentralStorage(TSubclassOf<UQPItemDescriptor> itemClass, int32 amount);
	/** As inventories are sorted. */
	UFUNCTION(BlueprintCallable)
	void SortItemsInStorage();

	UPROPERTY(BlueprintAssignable)
	FOnCentralStorageNewItemAdded mOnCentralStorageNewItemAddedDelegate;
	UPROPERTY(BlueprintAssignable)
	FOnCentralStorageItemAmountUpdated mOnCentralStorageItemAmountUpdatedDelegate;
	UPROPERTY(BlueprintAssignable)
	FOnCentralStorageItemLimitReachedUpdated mOnCentralStorageItemLimitReachedUpdated;

private:
	FItemAmount* FindItem(TSubclassOf<UQPItemDescriptor> itemClass);
	void ReportLimit(TSubclassOf<UQPItemDescriptor> itemClass, bool reached);

	UFUNCTION(NetMulticast, Reliable)
	void Client_NewItemAddedToCentralStorage(TSubclassOf<UQPItemDescriptor> itemClass);
	UFUNCTION()
	void OnRep_StorageUpdated();

	/** One for each kind that ever was here. */
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_StorageUpdated)
	TArray<FItemAmount> mStoredItems;
	UPROPERTY(Replicated)
	int32 mItemStackLimit = 0;
	/** What listeners were told last. */
	TMap<TSubclassOf<UQPItemDescriptor>, bool> mIsItemLimitReached;
};
