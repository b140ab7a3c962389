#include "Inventory/QPInventoryLibrary.h"

#include "GameFramework/Actor.h"
#include "Inventory/QPInventoryComponent.h"
#include "Items/QPCategory.h"
#include "Items/QPEquipmentDescriptor.h"
#include "Machines/QPBuildableFactory.h"
#include "Storage/QPCentralStorageSubsystem.h"
#include "VarnholtLog.h"

void UQPInventoryLibrary::BreakInventoryItem(
	const FInventoryItem& item, TSubclassOf<UQPItemDescriptor>& out_itemClass, FQPDynamicStruct& out_itemState)
{
	out_itemClass = item.ItemClass;
	out_itemState = item.ItemState;
}

void UQPInventoryLibrary::BreakInventoryStack(const FInventoryStack& stack, int32& out_numItems, FInventoryItem& out_item)
{
	out_numItems = stack.NumItems;
	out_item = stack.Item;
}

FInventoryStack UQPInventoryLibrary::MakeInventoryStack(int32 numItems, const FInventoryItem& item)
{
	if ((numItems > 0) != item.IsValid())
	{
		UE_LOG(LogGame, Warning,
			TEXT("MakeInventoryStack failed, you cannot create a stack with %i %s. Returning an empty stack."), numItems,
			item.IsValid() ? TEXT("items") : TEXT("nullpeters"));
		return FInventoryStack();
	}
	FInventoryStack stack(item);
	stack.NumItems = numItems;
	return stack;
}

static bool CanJoin(const FInventoryStack& a, const FInventoryStack& b)
{
	return a.Item.ItemClass == b.Item.ItemClass && !a.Item.HasState() && !b.Item.HasState();
}

void UQPInventoryLibrary::ConsolidateInventoryItems(TArray<FInventoryStack>& items)
{
	for (int32 kept = 0; kept < items.Num(); ++kept)
	{
		for (int32 other = items.Num() - 1; other > kept; --other)
		{
			if (CanJoin(items[kept], items[other]))
			{
				items[kept].NumItems += items[other].NumItems;
				items.RemoveAtSwap(other);
			}
		}
	}
}

void UQPInventoryLibrary::ConsolidateItemsAmount(TArray<FItemAmount>& items)
{
	for (int32 kept = 0; kept < items.Num(); ++kept)
	{
		for (int32 other = items.Num() - 1; other > kept; --other)
		{
			if (items[kept].ItemClass == items[other].ItemClass)
			{
				items[kept].Amount += items[other].Amount;
				items.RemoveAtSwap(other);
			}
		}
	}
}

void UQPInventoryLibrary::MergeInventoryItem(TArray<FInventoryStack>& items, const FInventoryStack& item)
{
	check(item.Item.IsValid());
	if (FInventoryStack* const partner =
			items.FindByPredicate([&](const FInventoryStack& present) { return CanJoin(present, item); }))
	{
		partner->NumItems += item.NumItems;
	}
	else
	{
		items.Add(item);
	}
}

int32 UQPInventoryLibrary::GetMinNumSlotsForItems(const TArray<FInventoryStack>& items)
{
	int32 numSlots = 0;
	for (const FInventoryStack& stack : items)
	{
		numSlots += FMath::CeilToInt(float(stack.NumItems) / float(UQPItemDescriptor::GetStackSize(stack.Item.ItemClass)));
	}
	return numSlots;
}

void UQPInventoryLibrary::RemoveAllItemsNotOfResourceForm(TArray<FInventoryStack>& items, EResourceForm form)
{
	items.RemoveAll([form](const FInventoryStack& stack)
		{ return !stack.Item.IsValid() || UQPItemDescriptor::GetForm(stack.Item.ItemClass) != form; });
}

namespace
{
	/** Values by which an item class is sorted. */
	struct FItemOrder
	{
		explicit FItemOrder(TSubclassOf<UQPItemDescriptor> itemClass)
			: Category(GetCategoryName(itemClass).ToLower())
			, Name(UQPItemDescriptor::GetItemName(itemClass).ToString().ToLower())
			, bIsEquipment(itemClass->IsChildOf(UQPEquipmentDescriptor::StaticClass()))
		{
		}

		static FString GetCategoryName(TSubclassOf<UQPItemDescriptor> itemClass)
		{
			const TSubclassOf<UQPCategory> category = UQPItemDescriptor::GetCategory(itemClass);
			return category ? UQPCategory::GetCategoryName(category).ToString() : FString();
		}

		/** Returns a negative value if this item type comes before `other`. */
		int32 Compare(const FItemOrder& other) const
		{
			if (const int32 byCategory = Category.Compare(other.Category, ESearchCase::CaseSensitive))
			{
				return byCategory;
			}
			return bIsEquipment != other.bIsEquipment ? other.bIsEquipment - bIsEquipment
													  : Name.Compare(other.Name, ESearchCase::CaseSensitive);
		}

		FString Category;
		FString Name;
		bool bIsEquipment;
	};
}

void UQPInventoryLibrary::SortStacks(TArray<FInventoryStack>& stacks)
{
	TMap<UClass*, FItemOrder> orders;
	for (const FInventoryStack& stack : stacks)
	{
		if (stack.HasItems() && !orders.Contains(stack.Item.ItemClass))
		{
			orders.Add(stack.Item.ItemClass, FItemOrder(stack.Item.ItemClass));
		}
	}
	stacks.Sort(
		[&](const FInventoryStack& a, const FInventoryStack& b)
		{
			if (!a.HasItems() || !b.HasItems())
			{
				return a.HasItems() && !b.HasItems();
			}
			if (a.Item.ItemClass == b.Item.ItemClass)
			{
				return a.NumItems > b.NumItems;
			}
			return orders.FindChecked(a.Item.ItemClass).Compare(orders.FindChecked(b.Item.ItemClass)) < 0;
		});
}

UQPInventoryComponent* UQPInventoryLibrary::CreateInventoryComponent(AActor* owner, FName name)
{
	return CreateInventoryComponentOfClass(owner, UQPInventoryComponent::StaticClass(), name);
}

UQPInventoryComponent* UQPInventoryLibrary::CreateInventoryComponentOfClass(
	AActor* owner, TSubclassOf<UQPInventoryComponent> inventoryClass, FName name)
{
	if (!IsValid(owner))
	{
		UE_LOG(LogGame, Warning, TEXT("CreateInventoryComponentOfClass failed, no owner."));
		return nullptr;
	}
	if (!inventoryClass)
	{
		UE_LOG(LogGame, Warning, TEXT("CreateInventoryComponentOfClass failed, no class."));
		return nullptr;
	}
	if (name.IsNone())
	{
		UE_LOG(LogGame, Warning, TEXT("CreateInventoryComponentOfClass failed, no name."));
	}
	UQPInventoryComponent* const inventory = NewObject<UQPInventoryComponent>(owner, inventoryClass, name);
	inventory->RegisterComponent();
	return inventory;
}

bool UQPInventoryLibrary::MoveInventoryItem(
	UQPInventoryComponent* sourceComponent, int32 sourceIdx, UQPInventoryComponent* destinationComponent, int32 destinationIdx)
{
	const bool isWithinOne = sourceComponent == destinationComponent;
	if (!IsValid(sourceComponent) || !IsValid(destinationComponent) || (isWithinOne && sourceIdx == destinationIdx) ||
		!sourceComponent->HasAuthority() || !destinationComponent->HasAuthority() ||
		(isWithinOne && !sourceComponent->GetCanBeRearranged()) || !sourceComponent->IsValidIndex(sourceIdx) ||
		!destinationComponent->IsValidIndex(destinationIdx))
	{
		return false;
	}
	const FInventoryStack source = sourceComponent->GetStackFromIndex(sourceIdx);
	const FInventoryStack destination = destinationComponent->GetStackFromIndex(destinationIdx);
	if (!source.HasItems() || !destinationComponent->IsItemAllowed(source.Item.ItemClass, destinationIdx))
	{
		return false;
	}

	const int32 destinationSize = destinationComponent->GetSlotSize(destinationIdx, source.Item.ItemClass);
	if (!destination.HasItems() || CanJoin(source, destination))
	{
		const int32 present = destination.HasItems() ? destination.NumItems : 0;
		FInventoryStack moved = source;
		moved.NumItems = FMath::Min(source.NumItems, destinationSize - present);
		if (moved.NumItems > 0)
		{
			sourceComponent->RemoveFromIndex(sourceIdx, moved.NumItems, destinationComponent);
			destinationComponent->AddStackToIndex(destinationIdx, moved, true, sourceComponent);
		}
		return true;
	}

	if (!sourceComponent->IsItemAllowed(destination.Item.ItemClass, sourceIdx) || destinationSize < source.NumItems ||
		sourceComponent->GetSlotSize(sourceIdx, destination.Item.ItemClass) < destination.NumItems)
	{
		return false;
	}
	sourceComponent->RemoveAllFromIndex(sourceIdx, destinationComponent);
	destinationComponent->RemoveAllFromIndex(destinationIdx, sourceComponent);
	destinationComponent->AddStackToIndex(destinationIdx, source, false, sourceComponent);
	sourceComponent->AddStackToIndex(sourceIdx, destination, false, destinationComponent);
	return true;
}

bool UQPInventoryLibrary::GrabAllItemsFromInventory(
	UQPInventoryComponent* sourceComponent, UQPInventoryComponent* destinationComponent, TSubclassOf<UQPItemDescriptor> itemClass)
{
	if (!IsValid(sourceComponent) || !IsValid(destinationComponent) || sourceComponent == destinationComponent ||
		!sourceComponent->HasAuthority() || !destinationComponent->HasAuthority())
	{
		return false;
	}
	for (int32 index = 0; index < sourceComponent->GetSizeLinear(); ++index)
	{
		const FInventoryStack stack = sourceComponent->GetStackFromIndex(index);
		if (stack.HasItems() && (!itemClass || stack.Item.ItemClass == itemClass))
		{
			const int32 numAdded = destinationComponent->AddStack(stack, true);
			if (numAdded > 0)
			{
				sourceComponent->RemoveFromIndex(index, numAdded, destinationComponent);
			}
		}
	}
	return true;
}

void UQPInventoryLibrary::AddWhatFits(UQPInventoryComponent* inventory, TArray<FInventoryStack>& inout_stacks)
{
	for (FInventoryStack& stack : inout_stacks)
	{
		stack.NumItems -= inventory ? inventory->AddStack(stack, true) : 0;
	}
	inout_stacks.RemoveAll([](const FInventoryStack& stack) { return !stack.HasItems(); });
}

/** Takes items from the central storage and passes them to `add`, which returns how many of them it has accepted. */
template <typename AddType>
static int32 TakeFromCentralStorage(const FItemAmount& wanted, const UQPInventoryComponent* destination, AddType&& add)
{
	AQPCentralStorageSubsystem* const storage =
		destination && wanted.ItemClass && wanted.Amount > 0 ? AQPCentralStorageSubsystem::Get(destination->GetWorld()) : nullptr;
	if (!storage)
	{
		return 0;
	}
	const int32 numOffered = FMath::Min(wanted.Amount, storage->GetNumItemsFromCentralStorage(wanted.ItemClass));
	const int32 numAdded = numOffered > 0 ? add(FInventoryStack(numOffered, wanted.ItemClass)) : 0;
	if (numAdded > 0)
	{
		storage->TryRemoveItemsFromCentralStorage(wanted.ItemClass, numAdded);
	}
	return numAdded;
}

int32 UQPInventoryLibrary::GrabItemFromCentralStorage(
	const FItemAmount& itemAmount, UQPInventoryComponent* destinationComponent, int32 destinationIdx)
{
	return TakeFromCentralStorage(itemAmount, destinationComponent,
		[&](const FInventoryStack& stack)
		{
			return destinationComponent->IsValidIndex(destinationIdx)
					   ? destinationComponent->AddStackToIndex(destinationIdx, stack, true)
					   : 0;
		});
}

int32 UQPInventoryLibrary::MoveItemFromCentralStorage(const FItemAmount& itemAmount, UQPInventoryComponent* destinationComponent)
{
	return TakeFromCentralStorage(itemAmount, destinationComponent,
		[&](const FInventoryStack& stack) { return destinationComponent->AddStack(stack, true); });
}

void UQPInventoryLibrary::GrabItemsFromInventoryAndCentralStorage(UQPInventoryComponent* inventory,
	AQPCentralStorageSubsystem* centralStorage, bool takeFromInventoryFirst, TSubclassOf<UQPItemDescriptor> itemClass,
	int32 amount)
{
	if (!inventory || amount < 1)
	{
		return;
	}
	int32 remaining = amount;
	const auto takeFromInventory = [&]
	{
		const int32 taken = FMath::Min(remaining, inventory->GetNumItems(itemClass));
		if (taken > 0)
		{
			inventory->Remove(itemClass, taken);
			remaining -= taken;
		}
	};
	if (takeFromInventoryFirst)
	{
		takeFromInventory();
	}
	remaining -= centralStorage ? centralStorage->TryRemoveItemsFromCentralStorage(itemClass, remaining) : 0;
	takeFromInventory();
}

float UQPInventoryLibrary::GetAmountConvertedByForm(int32 amount, EResourceForm form)
{
	return IsFluid(form) ? float(FMath::FloorToInt(float(amount) * 0.1f)) * 0.01f : float(amount);
}

float UQPInventoryLibrary::GetConversionScalarByForm(EResourceForm form)
{
	return IsFluid(form) ? 0.001f : 1.f;
}

void UQPInventoryLibrary::GetAmountConvertedFromItemAmount(
	const FItemAmount& itemAmount, TSubclassOf<UQPItemDescriptor>& out_itemClass, float& out_amount)
{
	out_itemClass = itemAmount.ItemClass;
	out_amount =
		out_itemClass ? GetAmountConvertedByForm(itemAmount.Amount, UQPItemDescriptor::GetForm(itemAmount.ItemClass)) : 0.f;
}

FText UQPInventoryLibrary::GetProductionSuffixFromFormType(EResourceForm form)
{
	if (form == EResourceForm::RF_SOLID || IsFluid(form))
	{
		return FText::FromStringTable(TEXT("Units_UI"), IsFluid(form) ? TEXT("CubicMeter") : TEXT("Parts"));
	}
	return FText::AsCultureInvariant(TEXT("UNDEF"));
}

void UQPInventoryLibrary::GetUIDataFullForInventoryStack(const FInventoryStack& stack,
	TSubclassOf<AQPBuildableFactory> factoryClass, TSubclassOf<UQPItemDescriptor>& out_itemClass, int32& out_amount,
	int32& out_maxAmount, FText& out_unit, EResourceForm& out_form)
{
	GetUIDataPartialForInventoryStack(stack, factoryClass, out_itemClass, out_amount, out_maxAmount);
	out_form = out_itemClass ? UQPItemDescriptor::GetForm(out_itemClass) : EResourceForm::RF_INVALID;
	out_unit = GetProductionSuffixFromFormType(out_form);
}

void UQPInventoryLibrary::GetUIDataPartialForInventoryStack(const FInventoryStack& stack,
	TSubclassOf<AQPBuildableFactory> factoryClass, TSubclassOf<UQPItemDescriptor>& out_itemClass, int32& out_amount,
	int32& out_maxAmount)
{
	out_itemClass = stack.Item.ItemClass;
	out_amount = out_itemClass ? stack.NumItems : 0;
	out_maxAmount = out_itemClass ? UQPItemDescriptor::GetStackSize(out_itemClass) : 0;
	const AQPBuildableFactory* const factory = factoryClass.GetDefaultObject();
	if (factory && out_itemClass && UQPItemDescriptor::GetForm(out_itemClass) != EResourceForm::RF_SOLID)
	{
		out_maxAmount *= factory->GetFluidInventoryStackSizeMultiplier();
	}
}
