#pragma once

#include "Inventory/QPInventoryTypes.h"
#include "QPInventoryLibrary.generated.h"

class AQPBuildableFactory;
class AQPCentralStorageSubsystem;
class UQPInventoryComponent;

/** Functions for items, arrays of stacks, and pairs of inventories. Moving items needs authority over both inventories. */
UCLASS()
class VARNHOLT_API UQPInventoryLibrary : public UObject
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintPure)
	static FInventoryItem GetNullInventoryItem() { return FInventoryItem::NullInventoryItem; }
	UFUNCTION(BlueprintPure)
	static FInventoryItem MakeInventoryItem(TSubclassOf<UQPItemDescriptor> itemClass) { return FInventoryItem(itemClass); }
	UFUNCTION(BlueprintPure)
	static bool IsValidItem(const FInventoryItem& item) { return item.IsValid(); }
	UFUNCTION(BlueprintPure)
	static bool HasState(const FInventoryItem& item) { return item.HasState(); }
	UFUNCTION(BlueprintPure)
	static bool HasItems(const FInventoryStack& stack) { return stack.HasItems(); }
	UFUNCTION(BlueprintPure)
	static void BreakInventoryItem(
		const FInventoryItem& item, TSubclassOf<UQPItemDescriptor>& out_itemClass, FQPDynamicStruct& out_itemState);
	UFUNCTION(BlueprintPure)
	static void BreakInventoryStack(const FInventoryStack& stack, int32& out_numItems, FInventoryItem& out_item);
	/** Returns an empty stack if `numItems` is 0 or the item is invalid. Logs a warning if only one is the case. */
	UFUNCTION(BlueprintPure)
	static FInventoryStack MakeInventoryStack(int32 numItems, const FInventoryItem& item);

	// Arrays of stacks. Items that store a state of their own are never combined

	/** Combines stacks of the same type, even if the result does not fit into one slot. Changes the order. */
	UFUNCTION(BlueprintCallable)
	static void ConsolidateInventoryItems(UPARAM(ref) TArray<FInventoryStack>& items);
	UFUNCTION(BlueprintCallable)
	static void ConsolidateItemsAmount(UPARAM(ref) TArray<FItemAmount>& items);
	UFUNCTION(BlueprintCallable)
	static void MergeInventoryItem(UPARAM(ref) TArray<FInventoryStack>& items, const FInventoryStack& item);
	UFUNCTION(BlueprintPure)
	static int32 GetMinNumSlotsForItems(const TArray<FInventoryStack>& items);
	UFUNCTION(BlueprintCallable)
	static void RemoveAllItemsNotOfResourceForm(UPARAM(ref) TArray<FInventoryStack>& items, EResourceForm form);
	/** Sorts the stacks by category, then equipment first, then by name. Larger stacks of an item come first, and empty slots last. */
	static void SortStacks(TArray<FInventoryStack>& stacks);

	UFUNCTION(BlueprintCallable)
	static UQPInventoryComponent* CreateInventoryComponent(AActor* owner, FName name);
	/** Returns null if the owner or the class is null. */
	UFUNCTION(BlueprintCallable)
	static UQPInventoryComponent* CreateInventoryComponentOfClass(
		AActor* owner, TSubclassOf<UQPInventoryComponent> inventoryClass, FName name);
	/** Moves items to another slot, or swaps different items. Returns false only if this is not allowed, not if the slot is full. */
	UFUNCTION(BlueprintCallable)
	static bool MoveInventoryItem(UQPInventoryComponent* sourceComponent, int32 sourceIdx,
		UQPInventoryComponent* destinationComponent, int32 destinationIdx);
	/** Moves all items of a class, or all items if itemClass is null. Items that do not fit stay in the source. */
	UFUNCTION(BlueprintCallable)
	static bool GrabAllItemsFromInventory(UQPInventoryComponent* sourceComponent, UQPInventoryComponent* destinationComponent,
		TSubclassOf<UQPItemDescriptor> itemClass = nullptr);
	/** Adds as many items as fit, and removes them from the array. Adds none if the inventory is null. */
	static void AddWhatFits(UQPInventoryComponent* inventory, TArray<FInventoryStack>& inout_stacks);

	// Central storage. The first two functions return the number of items that were moved

	UFUNCTION(BlueprintCallable)
	static int32 GrabItemFromCentralStorage(
		const FItemAmount& itemAmount, UQPInventoryComponent* destinationComponent, int32 destinationIdx);
	UFUNCTION(BlueprintCallable)
	static int32 MoveItemFromCentralStorage(const FItemAmount& itemAmount, UQPInventoryComponent* destinationComponent);
	/** Takes items from the inventory and the central storage, as a payment. The caller has to check that there are enough. */
	static void GrabItemsFromInventoryAndCentralStorage(UQPInventoryComponent* inventory,
		AQPCentralStorageSubsystem* centralStorage, bool takeFromInventoryFirst, TSubclassOf<UQPItemDescriptor> itemClass,
		int32 amount);

	// Amounts as players see them: fluids are divided by 1000

	UFUNCTION(BlueprintPure)
	static float GetAmountConvertedByForm(int32 amount, EResourceForm form);
	UFUNCTION(BlueprintPure)
	static float GetConversionScalarByForm(EResourceForm form);
	UFUNCTION(BlueprintPure)
	static void GetAmountConvertedFromItemAmount(
		const FItemAmount& itemAmount, TSubclassOf<UQPItemDescriptor>& out_itemClass, float& out_amount);
	UFUNCTION(BlueprintPure)
	static FText GetProductionSuffixFromFormType(EResourceForm form);
	/** Returns the data for showing a slot. For fluids, out_maxAmount depends on factoryClass, because factory buildings hold more. */
	UFUNCTION(BlueprintPure)
	static void GetUIDataFullForInventoryStack(const FInventoryStack& stack, TSubclassOf<AQPBuildableFactory> factoryClass,
		TSubclassOf<UQPItemDescriptor>& out_itemClass, int32& out_amount, int32& out_maxAmount, FText& out_unit,
		EResourceForm& out_form);
	UFUNCTION(BlueprintPure)
	static void GetUIDataPartialForInventoryStack(const FInventoryStack& stack, TSubclassOf<AQPBuildableFactory> factoryClass,
		TSubclassOf<UQPItemDescriptor>& out_itemClass, int32& out_amount, int32& out_maxAmount);
};
