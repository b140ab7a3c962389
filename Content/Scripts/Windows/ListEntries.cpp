#include "ListEntries.h"

#include "Character/QPCharacterPlayer.h"
#include "Inventory/QPInventoryComponent.h"
#include "Progression/QPGamePhaseManager.h"
#include "SampleListWindow.h"

FString TellItems(const TArray<FItemAmount>& items)
{
	return FString::JoinBy(items, TEXT(", "),
		[](const FItemAmount& item)
		{ return FString::Printf(TEXT("%d %s"), item.Amount, *UQPItemDescriptor::GetItemName(item.ItemClass).ToString()); });
}

TArray<FItemAmount> GetMissingParts(const AQPGamePhaseManager& phases)
{
	TArray<FRemainingPhaseCost> costs;
	phases.GetRemainingPhaseCosts(costs);
	TArray<FItemAmount> missing;
	for (const FRemainingPhaseCost& cost : costs)
	{
		if (cost.RemainingCost > 0)
		{
			missing.Emplace(cost.ItemClass, cost.RemainingCost);
		}
	}
	return missing;
}

/** Those that pass, each kind once. */
static void ListSome(USampleListWindow& window, UQPInventoryComponent* inventory, UQPInventoryComponent* other, const TCHAR* verb,
	TFunctionRef<bool(TSubclassOf<UQPItemDescriptor>)> isWanted)
{
	TArray<FInventoryStack> stacks;
	inventory->GetInventoryStacks(stacks);
	TArray<TSubclassOf<UQPItemDescriptor>> known;
	for (const FInventoryStack& stack : stacks)
	{
		const TSubclassOf<UQPItemDescriptor> item = stack.Item.GetItemClass();
		if (stack.HasItems() && !known.Contains(item) && isWanted(item))
		{
			known.Add(item);
			const FString name = UQPItemDescriptor::GetItemName(item).ToString();
			window.Add(FString::Printf(TEXT("%d %s"), inventory->GetNumItems(item), *name),
				{{FString::Printf(TEXT("%s %s"), verb, *name),
					[&window, inventory, other, item] { window.Ask()->Server_TakeAll(inventory, other, item); }}});
		}
	}
}

void ListItems(USampleListWindow& window, UQPInventoryComponent* inventory, UQPInventoryComponent* other, const TCHAR* verb)
{
	ListSome(window, inventory, other, verb, [](TSubclassOf<UQPItemDescriptor>) { return true; });
}

void ListPockets(USampleListWindow& window, UQPInventoryComponent* inventory, const TCHAR* verb)
{
	ListSome(window, window.GetBody()->GetInventory(), inventory, verb,
		[inventory](TSubclassOf<UQPItemDescriptor> item)
		{
			bool isAllowed = false;
			for (int32 slot = 0; slot < inventory->GetSizeLinear() && !isAllowed; ++slot)
			{
				isAllowed = inventory->IsItemAllowed(item, slot);
			}
			return isAllowed;
		});
}
