#pragma once

#include "Inventory/QPInventoryComponent.h"
#include "QPInventoryComponentTrash.generated.h"

/** Destroys all items that are put into it. Only accepts items that can be discarded. */
UCLASS()
class VARNHOLT_API UQPInventoryComponentTrash : public UQPInventoryComponent
{
	GENERATED_BODY()
public:
	UQPInventoryComponentTrash();

	UFUNCTION(BlueprintPure)
	bool IsValidItem(TSubclassOf<UQPItemDescriptor> resource) const { return UQPItemDescriptor::CanBeDiscarded(resource); }

protected:
	void OnItemsAdded(int32 index, int32 num, UQPInventoryComponent* sourceInventory) override;

private:
	bool FilterExcludedItems(TSubclassOf<UObject> itemClass, int32 index) const { return IsValidItem(itemClass.Get()); }
};
