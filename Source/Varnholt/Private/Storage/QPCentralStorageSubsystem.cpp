#include "Storage/QPCentralStorageSubsystem.h"

#include "DisplayDebugHelpers.h"
#include "Engine/Canvas.h"
#include "Engine/Engine.h"
#include "Framework/QPGameState.h"
#include "Inventory/QPInventoryComponent.h"
#include "Inventory/QPInventoryLibrary.h"
#include "Net/Replication.h"
#include "Progression/QPUnlockSubsystem.h"
#include "Storage/QPCentralStorageContainer.h"
#include "VarnholtLog.h"

AQPCentralStorageSubsystem::AQPCentralStorageSubsystem()
{
	bReplicates = true;
	bAlwaysRelevant = true;
}

AQPCentralStorageSubsystem* AQPCentralStorageSubsystem::Get(const UWorld* world)
{
	const AQPGameState* const state = AQPGameState::Find(world);
	return state ? state->GetCentralStorageSubsystem() : nullptr;
}

AQPCentralStorageSubsystem* AQPCentralStorageSubsystem::Get(const UObject* worldContext)
{
	const AQPGameState* const state = AQPGameState::Find(worldContext);
	return state ? state->GetCentralStorageSubsystem() : nullptr;
}

void AQPCentralStorageSubsystem::BeginPlay()
{
	Super::BeginPlay();
	if (HasAuthority())
	{
		if (AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(GetWorld()))
		{
			unlocks->mOnCentralStorageItemStackLimitUnlocked.AddUniqueDynamic(
				this, &AQPCentralStorageSubsystem::UpdateItemStackLimit);
		}
		UpdateItemStackLimit();
	}
}

void AQPCentralStorageSubsystem::UpdateItemStackLimit()
{
	const AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(GetWorld());
	mItemStackLimit = unlocks ? unlocks->GetCentralStorageItemStackLimit() : 0;
}

float AQPCentralStorageSubsystem::GetCentralStorageTimeToUpload() const
{
	const AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(GetWorld());
	return unlocks ? unlocks->GetCentralStorageTimeToUpload() : 0.f;
}

void AQPCentralStorageSubsystem::AddCentralStorage(AQPCentralStorageContainer* centralStorage)
{
	if (!mCentralStorages.Contains(centralStorage))
	{
		mCentralStorages.Add(centralStorage);
		CentralStorageAddedOrRemoved.Broadcast();
	}
}

void AQPCentralStorageSubsystem::RemoveCentralStorage(AQPCentralStorageContainer* centralStorage)
{
	mCentralStorages.Remove(centralStorage);
	CentralStorageAddedOrRemoved.Broadcast();
}

void AQPCentralStorageSubsystem::PostLoadGame_Implementation(int32, int32)
{
	WarnOfLoadedNulls(mStoredItems.RemoveAll([](const FItemAmount& item) { return !item.ItemClass; }), TEXT("mStoredItems"));
}

void AQPCentralStorageSubsystem::DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos)
{
	if (!info.IsDisplayOn(TEXT("CentralStorage")))
	{
		return;
	}
	float y = yPos;
	const auto draw = [canvas, &y](const FString& line)
	{
		canvas->DrawText(UEngine::GetTinyFont(), line, 0.f, y);
		y += 10.f;
	};
	canvas->SetDrawColor(FColor::White);
	draw(GetName());
	if (const AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(GetWorld()))
	{
		draw(FString::Printf(TEXT("Item stack limit %d"), unlocks->GetCentralStorageItemStackLimit()));
		draw(FString::Printf(TEXT("Time to upload %f"), unlocks->GetCentralStorageTimeToUpload()));
		draw(FString::Printf(TEXT("Upload slots %d"), unlocks->GetCentralStorageNumUploadSlots()));
	}
	draw(TEXT("Stored Items"));
	for (const FItemAmount& item : mStoredItems)
	{
		draw(FString::Printf(TEXT("%s: %d"), *UQPItemDescriptor::GetItemName(item.ItemClass).ToString(), item.Amount));
	}
	yPos = y;
}

void AQPCentralStorageSubsystem::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPCentralStorageSubsystem, mStoredItems);
	DOREPLIFETIME(AQPCentralStorageSubsystem, mItemStackLimit);
}

FItemAmount* AQPCentralStorageSubsystem::FindItem(TSubclassOf<UQPItemDescriptor> itemClass)
{
	return mStoredItems.FindByPredicate([&](const FItemAmount& item) { return item.ItemClass == itemClass; });
}

int32 AQPCentralStorageSubsystem::GetNumItemsFromCentralStorage(TSubclassOf<UQPItemDescriptor> itemClass) const
{
	return FItemAmount::GetAmountFromItemAmounts(mStoredItems, itemClass);
}

int32 AQPCentralStorageSubsystem::GetCentralStorageItemLimit(TSubclassOf<UQPItemDescriptor> itemClass) const
{
	return UQPItemDescriptor::GetStackSize(itemClass) * mItemStackLimit;
}

bool AQPCentralStorageSubsystem::CanUploadItemsToCentralStorage(TSubclassOf<UQPItemDescriptor> itemClass) const
{
	const int32 amount = GetNumItemsFromCentralStorage(itemClass);
	return amount == 0 || amount < GetCentralStorageItemLimit(itemClass);
}

bool AQPCentralStorageSubsystem::UploadItemFromInventoryToCentralStorage(
	UQPInventoryComponent* inventory, int32 index, TSubclassOf<UQPItemDescriptor> itemClass)
{
	FInventoryStack stack;
	if (!inventory->GetStackFromIndex(index, stack) || !stack.HasItems() || stack.Item.GetItemClass() != itemClass ||
		stack.Item.HasState())
	{
		return false;
	}
	if (!CanUploadItemsToCentralStorage(itemClass))
	{
		ReportLimit(itemClass, true);
		return false;
	}
	FItemAmount* item = FindItem(itemClass);
	const bool isNew = !item;
	item = isNew ? &mStoredItems.Emplace_GetRef(itemClass, 0) : item;
	++item->Amount;
	mOnCentralStorageItemAmountUpdatedDelegate.Broadcast(itemClass, item->Amount);
	if (isNew)
	{
		Client_NewItemAddedToCentralStorage(itemClass);
	}
	inventory->RemoveFromIndex(index, 1);
	return true;
}

bool AQPCentralStorageSubsystem::CanUploadFromInventory(const UQPInventoryComponent& inventory) const
{
	for (int32 slot = 0; slot < inventory.GetSizeLinear(); ++slot)
	{
		const FInventoryStack& stack = inventory.GetStackFromIndex(slot);
		if (stack.HasItems() && !stack.Item.HasState() && CanUploadItemsToCentralStorage(stack.Item.GetItemClass()))
		{
			return true;
		}
	}
	return false;
}

bool AQPCentralStorageSubsystem::TickUploadTimer(
	float& timer, float period, float dt, const UQPInventoryComponent& inventory) const
{
	if (inventory.IsEmpty())
	{
		timer = NotUploading;
		return false;
	}
	if (timer == NotUploading)
	{
		if (!CanUploadFromInventory(inventory))
		{
			return false;
		}
		timer = 0.f;
	}
	timer += dt;
	return timer >= period;
}

void AQPCentralStorageSubsystem::UploadNextItem(float& timer, float period, UQPInventoryComponent& inventory)
{
	for (int32 slot = 0; slot < inventory.GetSizeLinear(); ++slot)
	{
		if (UploadItemFromInventoryToCentralStorage(&inventory, slot, inventory.GetStackFromIndex(slot).Item.GetItemClass()))
		{
			timer -= period;
			return;
		}
	}
	timer = NotUploading;
}

int32 AQPCentralStorageSubsystem::TryRemoveItemsFromCentralStorage(TSubclassOf<UQPItemDescriptor> itemClass, int32 amount)
{
	FItemAmount* const item = FindItem(itemClass);
	const int32 taken = item ? FMath::Min(item->Amount, amount) : 0;
	if (taken < 1)
	{
		return 0;
	}
	const bool wasFull = item->Amount >= GetCentralStorageItemLimit(itemClass);
	item->Amount -= taken;
	mOnCentralStorageItemAmountUpdatedDelegate.Broadcast(itemClass, item->Amount);
	if (wasFull)
	{
		ReportLimit(itemClass, false);
	}
	return taken;
}

void AQPCentralStorageSubsystem::ReportLimit(TSubclassOf<UQPItemDescriptor> itemClass, bool reached)
{
	bool& reported = mIsItemLimitReached.FindOrAdd(itemClass, false);
	if (reported != reached)
	{
		reported = reached;
		mOnCentralStorageItemLimitReachedUpdated.Broadcast(itemClass, reached);
	}
}

void AQPCentralStorageSubsystem::SortItemsInStorage()
{
	TArray<FInventoryStack> stacks;
	for (const FItemAmount& item : mStoredItems)
	{
		stacks.Emplace(item.Amount, item.ItemClass);
	}
	UQPInventoryLibrary::SortStacks(stacks);
	for (int32 index = 0; index < stacks.Num(); ++index)
	{
		mStoredItems[index] = FItemAmount(stacks[index].Item.ItemClass, stacks[index].NumItems);
	}
}

void AQPCentralStorageSubsystem::Client_NewItemAddedToCentralStorage_Implementation(TSubclassOf<UQPItemDescriptor> itemClass)
{
	mOnCentralStorageNewItemAddedDelegate.Broadcast(itemClass);
}

void AQPCentralStorageSubsystem::OnRep_StorageUpdated()
{
	mOnCentralStorageItemAmountUpdatedDelegate.Broadcast(nullptr, 0);
}
