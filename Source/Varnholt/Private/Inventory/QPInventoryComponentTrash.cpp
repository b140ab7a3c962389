#include "Inventory/QPInventoryComponentTrash.h"

UQPInventoryComponentTrash::UQPInventoryComponentTrash()
{
	mItemFilter.BindUObject(this, &UQPInventoryComponentTrash::FilterExcludedItems);
}

void UQPInventoryComponentTrash::OnItemsAdded(int32 index, int32 num, UQPInventoryComponent* sourceInventory)
{
	Super::OnItemsAdded(index, num, nullptr);
	Empty();
}
