#pragma once

#include "Inventory/QPInventoryTypes.h"
#include "QPInventoryLibrary.generated.h"

class AQPBuildableFactory;
class AQPCentralStorageSubsystem;
class UQPInventoryComponent;

/** What is done with items, lists of stacks and pairs of inventories. Moves need authority over both inventories. */
UCLASS()
class VARNHOLT_API UQPInventoryLibrary : public UObject
{
	GENERATED_BODY()
public:
	// Items and stacks.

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
	/** Items of no kind, or none of a kind, make an empty stack and a warning. */
	UFUNCTION(BlueprintPure)
	static FInventoryStack MakeInventoryStack(int32 numItems, const FInventoryItem& item);

	// Lists. Items with a state are never joined.

	/** Joins stacks of a kind, whatever fits into a slot. The order changes. */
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
	/** By category, equipment first, by name, the fullest first; empty slots last. */
	static void SortStacks(TArray<FInventoryStack>& stacks);

	// Inventories.

	UFUNCTION(BlueprintCallable)
	static UQPInventoryComponent* CreateInventoryComponent(AActor* owner, FName name);
	/** Null without an owner or a fitting class. */
	UFUNCTION(BlueprintCallable)
	static UQPInventoryComponent* CreateInventoryComponentOfClass(
		AActor* owner, TSubclassOf<UQPInventoryComponent> inventoryClass, FName name);
	/** Fills the slot up, or swaps the two. True also when a slot of the same kind was full. */
	UFUNCTION(BlueprintCallable)
	static bool MoveInventoryItem(UQPInventoryComponent* sourceComponent, int32 sourceIdx,
		UQPInventoryComponent* destinationComponent, int32 destinationIdx);
	/** Of one kind, or all. What does not fit stays. */
	UFUNCTION(BlueprintCallable)
	static bool GrabAllItemsFromInventory(UQPInventoryComponent* sourceComponent, UQPInventoryComponent* destinationComponent,
		TSubclassOf<UQPItemDescriptor> itemClass = nullptr);
	/** Puts in as much of the stacks as there is room for. The rest stays in the list, and all of it without an inventory. */
	static void AddWhatFits(UQPInventoryComponent* inventory, TArray<FInventoryStack>& inout_stacks);

	// The central storage. The first two answer how many items came.

	UFUNCTION(BlueprintCallable)
	static int32 GrabItemFromCentralStorage(
		const FItemAmount& itemAmount, UQPInventoryComponent* destinationComponent, int32 destinationIdx);
	UFUNCTION(BlueprintCallable)
	static int32 MoveItemFromCentralStorage(const FItemAmount& itemAmount, UQPInventoryComponent* destinationComponent);
	/** Takes a price from both. Callers know that there is enough. */
	static void GrabItemsFromInventoryAndCentralStorage(UQPInventoryComponent* inventory,
		AQPCentralStorageSubsystem* centralStorage, bool takeFromInventoryFirst, TSubclassOf<UQPItemDescriptor> itemClass,
		int32 amount);

	// Amounts as players read them: fluids count in thousands.

	UFUNCTION(BlueprintPure)
	static float GetAmountConvertedByForm(int32 amount, EResourceForm form);
	UFUNCTION(BlueprintPure)
	static float GetConversionScalarByForm(EResourceForm form);
	UFUNCTION(BlueprintPure)
	static void GetAmountConvertedFromItemAmount(
		const FItemAmount& itemAmount, TSubclassOf<UQPItemDescriptor>& out_itemClass, float& out_amount);
	UFUNCTION(BlueprintPure)
	static FText GetProductionSuffixFromFormType(EResourceForm form);
	/** For a slot on the screen; the factory that it belongs to may hold more of a fluid. */
	UFUNCTION(BlueprintPure)
	static void GetUIDataFullForInventoryStack(const FInventoryStack& stack, TSubclassOf<AQPBuildableFactory> factoryClass,
		TSubclassOf<UQPItemDescriptor>& out_itemClass, int32& out_amount, int32& out_maxAmount, FText& out_unit,
		EResourceForm& out_form);
	UFUNCTION(BlueprintPure)
	static void GetUIDataPartialForInventoryStack(const FInventoryStack& stack, TSubclassOf<AQPBuildableFactory> factoryClass,
		TSubclassOf<UQPItemDescriptor>& out_itemClass, int32& out_amount, int32& out_maxAmount);
};
